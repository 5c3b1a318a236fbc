/*
 * Layers a ring, an optional break marker and a column of centered texts in one box. The layers
 * are positioned absolutely, so they line up only because their offsets and sizes all derive from
 * `diameter` and `markerRoom`. The caller supplies both the ring's angle and the remaining hours;
 * neither is computed from the other here, so they have to be kept consistent by the caller.
 */
import { extractTimeValues } from 'app/core/time/hours'
import { CircularMeter } from 'app/ui/components/CircularMeter'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { BreakMarker, type BreakMarkerProps } from './BreakMarker'

export interface LimitDialProps {
  title: string
  /**
   * Color of the ring's meter and of the time in the center.
   */
  color: string
  /** Color of the used part of the ring. */
  fadeColor: string
  /** The used part of the ring, in degrees. */
  value: number
  /** In hours. Null while it is unknown. */
  remaining: number | null
  /**
   * Size of the ring alone. The component is wider by `markerRoom` on both sides.
   */
  diameter: number
  isExempt?: boolean
  /** Shown below the title. */
  notice?: { text: string; color: string } | null
  /** Marks when the next break is due. */
  breakMark?: Pick<BreakMarkerProps, 'breakTime' | 'dutyShiftLength' | 'markerColor'> | null
}

/** Space around the ring for the cup that marks the break. */
export const markerRoom = 24 * scaleFactor

/** Shows the time left before a limit, in the center of a ring. */
export function LimitDial({
  title,
  color,
  fadeColor,
  value,
  remaining,
  diameter,
  isExempt = false,
  notice,
  breakMark,
}: LimitDialProps) {
  const strokeWidth = Math.round(diameter * 0.055)
  // With a diameter of 200 and a scale factor of 1, this is 200 + 2 * 24 = 248. The outer view is
  // 8 less in height, so the layout keeps 16 instead of 24 free below the ring.
  const size = diameter + 2 * markerRoom
  // The minimum of 11 applies to diameters below about 196. The smaller texts take 0.8 of the
  // result, so they can go down to 8.8.
  const textSize = Math.max(11, diameter * 0.056)
  return (
    <View style={{ width: size, height: size - markerRoom / 3 }}>
      <View style={styles.ring}>
        <CircularMeter
          width={diameter}
          height={diameter}
          strokeWidth={strokeWidth}
          value={value}
          meterColor={color}
          fadeColor={fadeColor}
          roundEnd
        />
      </View>
      {breakMark && (
        <View style={styles.marker}>
          <BreakMarker
            {...breakMark}
            width={size}
            height={size}
            dialDiam={diameter}
            dialStrokeWidth={strokeWidth}
            markerExtraLength={3 * scaleFactor}
            markerWidth={3 * scaleFactor}
            iconSize={Math.round(18 * scaleFactor)}
          />
        </View>
      )}
      <View style={[styles.ring, styles.centre, { width: diameter, height: diameter }]}>
        {isExempt && (
          <Text
            allowFontScaling={false}
            style={[styles.notice, styles.exempt, { fontSize: textSize * 0.8 }]}
          >
            EXEMPT FROM HOS RULES
          </Text>
        )}
        <Text allowFontScaling={false} style={[styles.title, { fontSize: textSize }]}>
          {title}
        </Text>
        {notice && (
          <Text
            allowFontScaling={false}
            style={[styles.notice, { color: notice.color, fontSize: textSize * 0.8 }]}
          >
            {notice.text}
          </Text>
        )}
        <Text
          allowFontScaling={false}
          style={[styles.time, { color, fontSize: diameter * 0.27, lineHeight: diameter * 0.28 }]}
        >
          {formatRemaining(remaining)}
        </Text>
        <Text allowFontScaling={false} style={[styles.title, { fontSize: textSize * 0.8 }]}>
          TIME REMAINING
        </Text>
      </View>
    </View>
  )
}

/**
 * Formats hours as h:mm, so 2 hours and 5 minutes become 2:05. An unknown time gives dashes, which
 * keeps it distinct from a limit that is used up.
 */
function formatRemaining(remaining: number | null) {
  if (remaining === null) return '-:--'
  // A limit that has been exceeded shows 0:00, not a negative time.
  const { hours, minutes } = extractTimeValues(Math.max(0, remaining))
  return `${hours}:${String(minutes).padStart(2, '0')}`
}

/**
 * `ring` is inset by `markerRoom` while `marker` starts at the corner and spans the full size.
 * Both therefore have their center at `markerRoom + diameter / 2`.
 */
const styles = StyleSheet.create({
  ring: { position: 'absolute', left: markerRoom, top: markerRoom },
  marker: { position: 'absolute', left: 0, top: 0 },
  centre: { alignItems: 'center', justifyContent: 'center' },
  title: { ...CommonStyles.sansSemibold, color: Colors.whiteColor, textAlign: 'center' },
  notice: { ...CommonStyles.sansBold, textAlign: 'center' },
  exempt: { color: Colors.greenColor },
  time: { ...CommonStyles.sansBold, fontVariant: ['tabular-nums'] },
})
