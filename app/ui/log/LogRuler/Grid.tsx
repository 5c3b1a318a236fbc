import { Colors, CommonStyles } from 'app/ui/theme'
import { memo, useMemo } from 'react'
import { G, Path, Svg, Text } from 'react-native-svg'
import { drawPixelGrid } from './pixelPaths'

export interface GridProps {
  /** The names of the hour lines, separated by spaces. */
  hourNames: string
  width: number
  height: number
  /** Space around the grid for the names of the hours. */
  margin: { top: number; side: number }
  fontSize: number
}

/** Draws the empty grid with the hours above it. It isn't redrawn when the log changes. */
export const Grid = memo(function Grid({ hourNames, width, height, margin, fontSize }: GridProps) {
  const names = hourNames.split(' ')
  const hours = names.length - 1
  const { lines, ticks } = useMemo(
    () => drawPixelGrid({ hours, width, height }),
    [hours, width, height],
  )
  return (
    <Svg width={width + 2 * margin.side} height={height + margin.top + 1}>
      {names.map((name, index) => (
        <Text
          // biome-ignore lint/suspicious/noArrayIndexKey: the same hour name occurs twice
          key={index}
          x={margin.side + (index * width) / hours}
          y={margin.top - 3}
          textAnchor="middle"
          fill={Colors.whiteColor}
          fontFamily={CommonStyles.sansBold.fontFamily}
          fontSize={fontSize}
        >
          {name}
        </Text>
      ))}
      <G transform={`translate(${margin.side} ${margin.top})`}>
        <Path d={ticks} fill={Colors.grayTextColor} />
        <Path d={lines} fill={Colors.offWhiteSemiTransColor} />
      </G>
    </Svg>
  )
})
