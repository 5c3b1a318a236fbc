import { extractTimeValues } from 'app/core/time/hours'
import { CircularMeter } from 'app/ui/components/CircularMeter'
import { Dial } from 'app/ui/components/Dial'
import { useMainViewDimensions } from 'app/ui/hooks/dimensions'
import { useAppSelector } from 'app/ui/hooks/store'
import { BreakMarker } from 'app/ui/log/BreakMarker'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { getDialSizes, markerRoom } from './dialSizes'
import {
  DialType,
  findDial,
  getAlerts,
  getBreakMark,
  getBreakNotice,
  getDials,
  type HosDial,
} from './dialValues'
import { VehicleState } from './VehicleState'

interface HosDialsProps {
  selected: DialType
  onSelect: (type: DialType) => void
}

/** The time left of one limit, large, and the choice of all of them. */
export function HosDials({ selected, onSelect }: HosDialsProps) {
  const dimensions = useMainViewDimensions()
  const dials = useAppSelector(state => getDials(state.violations.hos))
  const alertCount = useAppSelector(state => getAlerts(state.violations.hos).length)
  const { large, small } = getDialSizes(dimensions, alertCount)
  const { isLandscape } = dimensions
  return (
    <View style={isLandscape ? styles.wide : styles.tall}>
      <View style={styles.centered}>
        <LargeDial type={selected} diameter={large} />
        {vehicleState}
      </View>
      <View
        role="radiogroup"
        aria-label="Limit shown"
        style={[styles.smallDials, isLandscape && { width: 2 * small + smallGap }]}
      >
        {dials.map(({ type, label, color, value }) => (
          <SmallDial
            key={type}
            type={type}
            label={label}
            color={color}
            // Whole degrees, so that most refreshes draw nothing again.
            value={Math.floor(value)}
            diameter={small}
            isSelected={type === selected}
            onSelect={onSelect}
          />
        ))}
      </View>
    </View>
  )
}

const vehicleState = <VehicleState />

function LargeDial({ type, diameter }: { type: DialType; diameter: number }) {
  const hos = useAppSelector(state => state.violations.hos)
  const { title, color, remaining, value } = findDial(hos, type)
  const strokeWidth = Math.round(diameter * 0.06)
  const size = diameter + 2 * markerRoom
  const mark = hos && type === DialType.DutyShift && getBreakMark(hos)
  const notice = hos && type !== DialType.DutyCycle && getBreakNotice(hos)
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
          fadeColor={Colors.circleFadeColor}
          roundEnd
        />
      </View>
      {mark && (
        <View style={styles.marker}>
          <BreakMarker
            {...mark}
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
        {hos?.ruleSet.isExempt && (
          <Text style={[styles.notice, styles.exempt, { fontSize: textSize * 0.8 }]}>
            EXEMPT FROM HOS RULES
          </Text>
        )}
        <Text style={[styles.title, { fontSize: textSize }]}>{title}</Text>
        {notice && (
          <Text style={[styles.notice, { color: notice.color, fontSize: textSize * 0.8 }]}>
            {notice.text}
          </Text>
        )}
        <Text
          style={[styles.time, { color, fontSize: diameter * 0.27, lineHeight: diameter * 0.3 }]}
        >
          {formatRemaining(remaining)}
        </Text>
        <Text style={[styles.title, { fontSize: textSize * 0.8 }]}>TIME REMAINING</Text>
      </View>
    </View>
  )
}

interface SmallDialProps extends Pick<HosDial, 'type' | 'label' | 'color' | 'value'> {
  diameter: number
  isSelected: boolean
  onSelect: (type: DialType) => void
}

const SmallDial = memo(function SmallDial({
  type,
  label,
  color,
  value,
  diameter,
  isSelected,
  onSelect,
}: SmallDialProps) {
  return (
    <View style={{ opacity: isSelected ? 1 : 0.5 }}>
      <Dial
        role="radio"
        aria-checked={isSelected}
        diameter={diameter}
        strokeWidth={Math.round(diameter * 0.07)}
        value={value}
        color={color}
        text={label}
        textStyle={[styles.label, { fontSize: diameter * 0.14, lineHeight: diameter * 0.18 }]}
        onPress={() => onSelect(type)}
        disabled={isSelected}
      />
    </View>
  )
})

function formatRemaining(remaining: number | null) {
  if (remaining === null) return '-:--'
  const { hours, minutes } = extractTimeValues(Math.max(0, remaining))
  return `${hours}:${String(minutes).padStart(2, '0')}`
}

const smallGap = 8 * scaleFactor

const styles = StyleSheet.create({
  tall: { alignItems: 'center', gap: 10 * scaleFactor },
  wide: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  centered: { alignItems: 'center' },
  smallDials: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: smallGap },
  ring: { position: 'absolute', left: markerRoom, top: markerRoom },
  marker: { position: 'absolute', left: 0, top: 0 },
  centre: { alignItems: 'center', justifyContent: 'center' },
  title: { ...CommonStyles.sansSemibold, color: Colors.whiteColor, textAlign: 'center' },
  notice: { ...CommonStyles.sansBold, textAlign: 'center' },
  exempt: { color: Colors.greenColor },
  time: { ...CommonStyles.sansBold, fontVariant: ['tabular-nums'] },
  label: { ...CommonStyles.sansBold, color: Colors.whiteColor },
})
