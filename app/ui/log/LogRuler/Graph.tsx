import {
  type BlockElement,
  type LineElement,
  scaleElements,
  type TextElement,
} from 'app/models/reports/logRuler'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { Path, Rect, Svg, Text } from 'react-native-svg'
import { drawLines } from './pixelPaths'

interface GraphProps {
  width: number
  height: number
  blocks: readonly BlockElement[]
  /**
   * Marks of edited events, drawn below the day's statuses. Picked times (`selectors`) are drawn
   * above.
   */
  marks: readonly LineElement[]
  lines: readonly LineElement[]
  selectors: readonly LineElement[]
  names: readonly TextElement[]
}

/** Draws the day itself on top of the grid. */
export function Graph({ width, height, blocks, marks, lines, selectors, names }: GraphProps) {
  return (
    <Svg width={width + overhang} height={height + overhang}>
      {scaleElements(blocks, width, height).map(({ key, x1, y1, x2, y2, color, opacity }) => (
        <Rect
          key={key}
          x={x1}
          y={y1}
          width={Math.max(0, x2 - x1)}
          height={y2 - y1}
          fill={color}
          opacity={opacity}
        />
      ))}
      <Lines lines={marks} width={width} height={height} />
      {blocks.length > 0 && <Lines lines={lines.map(outline)} width={width} height={height} />}
      <Lines lines={lines} width={width} height={height} />
      <Lines lines={selectors} width={width} height={height} />
      {scaleElements(names, width, height).map(({ key, x1, y1, text, color }) => (
        <Name
          key={key}
          x={x1}
          y={y1}
          isTop={y1 < height / 2}
          text={text}
          color={color}
          fontSize={(height / 4) * 0.45}
        />
      ))}
    </Svg>
  )
}

/** Space for the lines at the right and bottom edges. */
const overhang = 2 * scaleFactor

/** Adds a dark edge. Without it, a status would blend into the color of a marked time. */
const outline = (line: LineElement): LineElement => ({
  ...line,
  strokeColor: Colors.backgroundColor,
  strokeWidth: line.strokeWidth + 3,
})

interface LinesProps {
  lines: readonly LineElement[]
  width: number
  height: number
}

const Lines = ({ lines, width, height }: LinesProps) =>
  drawLines(lines, { width, height, scale: scaleFactor }).map(({ color, d }) => (
    <Path key={color} d={d} fill={color} />
  ))

interface NameProps {
  x: number
  y: number
  /**
   * Draws the name above its line instead of below it, so that no line of a status change crosses
   * it.
   */
  isTop: boolean
  text: string
  color: string
  fontSize: number
}

/** Draws a name on a background in the screen's color, which hides the grid lines behind it. */
function Name({ x, y, isTop, text, color, fontSize }: NameProps) {
  const height = fontSize * 0.72
  const distance = 1.5 * scaleFactor
  const baseline = isTop ? y - distance : y + distance + height
  return (
    <>
      <Rect
        x={x + scaleFactor / 2}
        y={baseline - height - 0.5}
        width={fontSize * 1.5}
        height={height + 1}
        fill={Colors.backgroundColor}
      />
      <Text
        x={x + scaleFactor}
        y={baseline}
        fill={color}
        fontFamily={CommonStyles.sansBold.fontFamily}
        fontSize={fontSize}
      >
        {text}
      </Text>
    </>
  )
}
