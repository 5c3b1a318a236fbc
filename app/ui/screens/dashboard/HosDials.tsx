/*
 * Draws the dashboard's limits as one large dial and a group of small ones that work as radio
 * buttons. The parent owns the selection: a press on a small dial calls `onSelect` with its type,
 * and the new `selected` then picks the large dial. The dial sizes and the choice between a row
 * and a column come from `arrangeDials`, which gets the view's dimensions and the number of
 * alerts.
 */
import { Dial } from 'app/ui/components/Dial'
import { useMainViewDimensions } from 'app/ui/hooks/dimensions'
import { useAppSelector } from 'app/ui/hooks/store'
import { LimitDial } from 'app/ui/log/LimitDial'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { arrangeDials, dialGap, spareRoom } from './dialSizes'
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

/** Shows the time left of one limit in a large dial, and small dials for choosing the limit. */
export function HosDials({ selected, onSelect }: HosDialsProps) {
  const dimensions = useMainViewDimensions()
  const dials = useAppSelector(state => getDials(state.violations.hos))
  const alertCount = useAppSelector(state => getAlerts(state.violations.hos).length)
  const { large, small, isBeside } = arrangeDials(dimensions, alertCount)
  // Beside the large dial, the fixed width holds two dials and one gap, so the dials wrap into two
  // columns. With `small` = 80 and a gap of 10 it would be 170, while a third dial would need 260.
  // In the column layout, as many fit in a row as the view allows.
  const smallDials = (
    <View
      role="radiogroup"
      aria-label="Limit shown"
      style={[styles.smallDials, isBeside && { width: 2 * small + dialGap }]}
    >
      {dials.map(({ type, label, color, fadeColor, value }) => (
        <SmallDial
          key={type}
          type={type}
          label={label}
          color={color}
          fadeColor={fadeColor}
          // Whole degrees keep most refreshes from re-rendering the dial.
          value={Math.floor(value)}
          diameter={small}
          isSelected={type === selected}
          onSelect={onSelect}
        />
      ))}
    </View>
  )
  return isBeside ? (
    <View style={styles.beside}>
      <LargeDial type={selected} diameter={large} />
      <View style={[styles.column, styles.besideRing]}>
        {smallDials}
        {vehicleState}
      </View>
    </View>
  ) : (
    <View style={styles.column}>
      <LargeDial type={selected} diameter={large} />
      {vehicleState}
      {smallDials}
    </View>
  )
}

/**
 * Being one constant element, it lets React skip it when `HosDials` renders again. It still
 * updates through its own selectors.
 */
const vehicleState = <VehicleState />

/**
 * Reads the store itself and passes the dial's value on unrounded, unlike the small dials. Until
 * `hos` is there, it shows neither a notice nor a break mark.
 */
function LargeDial({ type, diameter }: { type: DialType; diameter: number }) {
  const hos = useAppSelector(state => state.violations.hos)
  const dial = findDial(hos, type)
  return (
    <LimitDial
      {...dial}
      diameter={diameter}
      isExempt={hos?.ruleSet.isExempt}
      notice={hos && type !== DialType.DutyCycle ? getBreakNotice(hos) : null}
      breakMark={hos && type === DialType.DutyShift ? getBreakMark(hos) : null}
    />
  )
}

interface SmallDialProps extends Pick<HosDial, 'type' | 'label' | 'color' | 'fadeColor' | 'value'> {
  diameter: number
  isSelected: boolean
  onSelect: (type: DialType) => void
}

/**
 * The shallow comparison of `memo` only saves renders while `onSelect` stays the same function, so
 * the parent should keep it stable.
 */
const SmallDial = memo(function SmallDial({
  type,
  label,
  color,
  fadeColor,
  value,
  diameter,
  isSelected,
  onSelect,
}: SmallDialProps) {
  // The label takes 14% of the diameter but never gets smaller than `smallerText`. A diameter of
  // 100 gives 14, unless that minimum is larger.
  const fontSize = Math.max(Scaling.fontSizes.smallerText, diameter * 0.14)
  return (
    <View style={{ opacity: isSelected ? 1 : 0.5 }}>
      <Dial
        role="radio"
        aria-checked={isSelected}
        diameter={diameter}
        strokeWidth={Math.round(diameter * 0.06)}
        value={value}
        color={color}
        fadeColor={fadeColor}
        text={label}
        textStyle={[styles.label, { fontSize, lineHeight: fontSize * 1.25 }]}
        onPress={() => onSelect(type)}
        disabled={isSelected}
      />
    </View>
  )
})

/**
 * The negative margin of `besideRing` moves the right column into the large dial's box by
 * `spareRoom`.
 */
const styles = StyleSheet.create({
  column: { alignItems: 'center', gap: 10 * scaleFactor },
  beside: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  besideRing: { marginLeft: -spareRoom },
  smallDials: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: dialGap },
  label: { ...CommonStyles.sansBold, color: Colors.whiteColor },
})
