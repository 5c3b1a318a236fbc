import { pointAt } from 'app/ui/components/circle'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { memo } from 'react'
import { View } from 'react-native'
import { Line, Svg } from 'react-native-svg'

export interface BreakMarkerProps {
  /** The dial has the same center as this box. */
  width: number
  height: number
  dialDiam: number
  dialStrokeWidth: number
  /** How far the tick reaches beyond the ring on each side. */
  markerExtraLength: number
  markerWidth?: number
  markerColor: string
  iconSize?: number
  iconGap?: number
  /** How far into the shift the break is due, in the unit of `dutyShiftLength`. */
  breakTime: number
  dutyShiftLength: number
}

/** Marks on a shift dial when the next break is due. */
export const BreakMarker = memo(function BreakMarker({
  width,
  height,
  dialDiam,
  dialStrokeWidth,
  markerExtraLength,
  markerWidth = 2,
  markerColor,
  iconSize = 18,
  iconGap = 2,
  breakTime,
  dutyShiftLength,
}: BreakMarkerProps) {
  const centre = { x: width / 2, y: height / 2 }
  const angle = (breakTime / dutyShiftLength) * 360
  const outerRadius = dialDiam / 2 + markerExtraLength
  const innerRadius = dialDiam / 2 - dialStrokeWidth - markerExtraLength
  const inner = pointAt(angle, innerRadius, centre)
  const outer = pointAt(angle, outerRadius, centre)
  const icon = pointAt(angle, outerRadius + iconGap + iconSize / 2, centre)
  return (
    <View style={{ width, height }} pointerEvents="none">
      <FontAwesomeIcon
        name="coffee"
        size={iconSize}
        color={markerColor}
        style={{
          position: 'absolute',
          left: icon.x - iconSize / 2,
          top: icon.y - iconSize / 2 - 1,
          width: iconSize,
          lineHeight: iconSize,
          textAlign: 'center',
        }}
      />
      <Svg width={width} height={height} aria-hidden>
        <Line
          x1={inner.x}
          y1={inner.y}
          x2={outer.x}
          y2={outer.y}
          stroke={markerColor}
          strokeWidth={markerWidth}
        />
      </Svg>
    </View>
  )
})
