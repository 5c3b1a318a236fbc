/*
 * Shows the vehicle's motion status as a colored pill with two warning indicators below. The
 * status is derived from the vehicle and device state in the store and then selects both the color
 * and the text. The indicators depend on today's log instead, so they can be used without the
 * pill.
 */
import { VehicleMotionStatus } from 'app/models/vehicle/connectionStatus'
import { EngineIcon } from 'app/ui/components/Icons'
import { useAppSelector } from 'app/ui/hooks/store'
import { Colors, extrabold, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

const { engineOff, stationary, inMotion } = Colors.dutyStatusColors

/**
 * The `Record` type requires a color for each status, so a new status won't compile until it has
 * one. States without a known motion share the color of a stopped engine.
 */
export const motionColors: Record<VehicleMotionStatus, string> = {
  unknown: engineOff,
  engineOff,
  stationary,
  inMotion,
  connecting: engineOff,
  syncing: engineOff,
}

/** Shows what the truck is doing, and whether its ELD has a malfunction or a diagnostic event. */
export function VehicleState() {
  const status = useAppSelector(({ vehicle, device }) =>
    VehicleMotionStatus._fromState(vehicle, device),
  )
  // Uses the `status` selected above, so the order of the two selectors matters. The text also
  // depends on what the device is connected to.
  const text = useAppSelector(({ device }) =>
    VehicleMotionStatus._toString(status, device.connectedTo),
  )
  return (
    <View style={styles.column}>
      <View style={[styles.pill, { backgroundColor: motionColors[status] }]}>
        <EngineIcon tintColor={Colors.backgroundColor} width={iconSize} height={iconSize} />
        <Text maxFontSizeMultiplier={1.2} style={styles.text}>
          {text}
        </Text>
      </View>
      <Indicators />
    </View>
  )
}

/** Shows the indicators of today's log. An indicator that is off leaves its space empty. */
export function Indicators() {
  // Undefined while there is no log for today, which counts as off.
  const hasMalfunction = useAppSelector(state => state.dailyLogs.today?.malfunctionIndicator)
  const hasDiagnostic = useAppSelector(state => state.dailyLogs.today?.diagnosticIndicator)
  return (
    <View style={styles.row}>
      <Indicator letter="M" label="ELD malfunction" isOn={hasMalfunction} />
      <Indicator letter="D" label="ELD data diagnostic event" isOn={hasDiagnostic} />
    </View>
  )
}

/**
 * Both cases share the `indicator` size, so M and D keep their places when either one changes. The
 * letter ignores the system's text scale because its box has a fixed size.
 */
function Indicator({ letter, label, isOn }: { letter: string; label: string; isOn?: boolean }) {
  if (!isOn) return <View style={styles.indicator} />
  return (
    <View accessible role="img" aria-label={label} style={[styles.indicator, styles.indicatorOn]}>
      <Text allowFontScaling={false} style={styles.letter}>
        {letter}
      </Text>
    </View>
  )
}

const iconSize = Math.round(18 * scaleFactor)

/**
 * The pill's radius is half its height (14 of 28), which makes its ends round.
 */
const styles = StyleSheet.create({
  column: { alignItems: 'center', gap: 4 * scaleFactor },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6 * scaleFactor,
    height: 28 * scaleFactor,
    paddingHorizontal: 14 * scaleFactor,
    borderRadius: 14 * scaleFactor,
  },
  text: extrabold('smallText', Colors.backgroundColor),
  row: { flexDirection: 'row', gap: 8 * scaleFactor },
  indicator: { width: 28 * scaleFactor, height: 22 * scaleFactor },
  indicatorOn: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2 * scaleFactor,
    borderRadius: 3 * scaleFactor,
    borderColor: Colors.yellowColor,
  },
  letter: extrabold('smallText', Colors.yellowColor),
})
