import { Colors } from 'app/ui/theme'
import { memo } from 'react'
import { Circle, Path, Svg } from 'react-native-svg'
import { getMeterArc, getMeterRadius, pointAt } from './circle'

export interface CircularMeterProps {
  width: number
  height: number
  /** Up to this angle, the ring counts as used. 360 degrees or more is the whole ring. */
  value: number
  strokeWidth?: number
  meterColor?: string
  /** Color of the full ring under the arc. If missing, only the arc is drawn. */
  fadeColor?: string
  /** Colors the used part instead of the rest. */
  reverseColor?: boolean
  roundEnd?: boolean
}

/** Shows a share of a whole as a colored arc on a ring, clockwise from the top. */
export const CircularMeter = memo(function CircularMeter({
  width,
  height,
  value,
  strokeWidth = 1,
  meterColor = Colors.whiteColor,
  fadeColor,
  reverseColor = false,
  roundEnd = false,
}: CircularMeterProps) {
  const centre = { x: width / 2, y: height / 2 }
  const radius = getMeterRadius(width, height, strokeWidth)
  const shortest = roundEnd ? (180 * strokeWidth) / (Math.PI * radius) : 0
  const arc = getMeterArc(value, reverseColor, shortest)
  const isFullCircle = arc.to - arc.from === 360
  const ringColor = isFullCircle ? meterColor : fadeColor

  const start = pointAt(arc.from, radius, centre)
  const end = pointAt(arc.to, radius, centre)
  const isLong = arc.to - arc.from > 180 ? 1 : 0
  return (
    <Svg width={width} height={height} aria-hidden>
      {ringColor && (
        <Circle
          cx={centre.x}
          cy={centre.y}
          r={radius}
          fill="none"
          stroke={ringColor}
          strokeWidth={strokeWidth}
        />
      )}
      {!isFullCircle && arc.from < arc.to && (
        <Path
          d={`M${start.x} ${start.y}A${radius} ${radius} 0 ${isLong} 1 ${end.x} ${end.y}`}
          fill="none"
          stroke={meterColor}
          strokeWidth={strokeWidth}
          strokeLinecap={roundEnd ? 'round' : 'butt'}
        />
      )}
    </Svg>
  )
})
