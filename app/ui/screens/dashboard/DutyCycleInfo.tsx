/*
 * Turns the remaining on-duty time of the cycle into two texts, used and available, and shows them
 * side by side. The store holds seconds; they become hours in getCycleHours and h:mm in
 * formatHours, which the recap screen also uses.
 */
import { extractTimeValues, RoundingType } from 'app/core/time/hours'
import type { HOS } from 'app/models/ModelRegistry'
import { bold, Colors, CommonStyles, plain, Scaling, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

/** Shows the hours that the driver has used and has left in the duty cycle. */
export function DutyCycleInfo({ hos }: { hos: HOS | null }) {
  // Without hours, both values are null and Hours shows a dash pattern instead, so that missing
  // data isn't mistaken for 0:00.
  const { used, available } = hos ? getCycleHours(hos) : { used: null, available: null }
  const { onDuty, drivingNormal } = Colors.dutyStatusColors
  return (
    <View style={styles.box}>
      <Text style={styles.title}>CURRENT DUTY CYCLE</Text>
      <View style={styles.columns}>
        <Hours title="HOURS USED" time={used} color={onDuty} unit="used" />
        <Hours title="HOURS AVAILABLE" time={available} color={drivingNormal} unit="left" />
      </View>
    </View>
  )
}

interface HoursProps {
  title: string
  time: string | null
  color: string
  unit: string
}

function Hours({ title, time, color, unit }: HoursProps) {
  return (
    <View style={styles.column}>
      <Text style={styles.smallTitle}>{title}</Text>
      <Text style={styles.unit}>
        <Text style={[styles.time, { color }]}>{time ?? '-:--'}</Text> {unit}
      </Text>
    </View>
  )
}

/**
 * With 252000 seconds allowed (70 hours) and 55800 remaining (15.5), this gives "54:30" used and
 * "15:30" available. An unknown remaining time counts as the full allowance, so 0:00 is used. Once
 * the limit is exceeded by an hour, remaining is -1: used shows 71:00, while available stops at
 * 0:00.
 */
function getCycleHours({ ruleSet, cycleOnDutyTimeRemaining }: HOS) {
  const allowed = ruleSet.cycleOnDutyTimeAllowed / 3600
  const remaining = (cycleOnDutyTimeRemaining ?? ruleSet.cycleOnDutyTimeAllowed) / 3600
  return {
    used: formatHours(allowed - remaining, RoundingType.Ceiling),
    available: formatHours(Math.max(0, remaining)),
  }
}

/** Formats hours as h:mm. For example, 5.5 becomes "5:30". */
export function formatHours(time: number, rounding?: RoundingType) {
  // The minutes are padded and the hours are not, so 5 hours and 5 minutes become "5:05". Without
  // a rounding argument, extractTimeValues applies its own default.
  const { hours, minutes } = extractTimeValues(time, rounding)
  return `${hours}:${String(minutes).padStart(2, '0')}`
}

const styles = StyleSheet.create({
  box: {
    alignSelf: 'stretch',
    alignItems: 'center',
    gap: 6 * scaleFactor,
    padding: 8 * scaleFactor,
    borderWidth: scaleFactor,
    borderRadius: 5 * scaleFactor,
    borderColor: Colors.offWhiteSemiTransColor,
  },
  title: bold('smallText'),
  columns: { alignSelf: 'stretch', flexDirection: 'row' },
  column: { flex: 1, alignItems: 'center' },
  smallTitle: semibold('smallerText', Colors.lightGrayTextColor),
  unit: plain('smallText'),
  time: { ...CommonStyles.sansBold, fontSize: Scaling.fontSizes.largerText },
})
