import { extractTimeValues } from 'app/core/time/hours'
import { DrivingStatus } from 'app/models/log/violationConstants'
import type { HOS } from 'app/models/ModelRegistry'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TextButton } from 'app/ui/components/TextButton'
import { useDimensions } from 'app/ui/hooks/dimensions'
import { useAppSelector } from 'app/ui/hooks/store'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { getTimes } from '../dialValues'

const { drivingWarning, drivingViolation } = Colors.dutyStatusColors

/** Says once that the break is near, and once that it is overdue. */
export function BreakNotice() {
  const { isSmallScreen } = useDimensions()
  const hos = useAppSelector(state => state.violations.hos)
  const status = useAppSelector(state => state.violations.drivingBreakStatus)
  const [dismissed, dismiss] = useState<typeof status | null>(null)
  // The next break is announced again.
  if (dismissed !== null && dismissed !== status) dismiss(null)
  const notice = hos && describeBreak(hos)
  if (!notice || dismissed === status) return null
  return (
    <View aria-live="polite" style={[styles.card, isSmallScreen && styles.narrow]}>
      <FontAwesomeIcon name={notice.icon} size={28 * scaleFactor} color={notice.color} />
      <View style={!isSmallScreen && styles.texts}>
        <Text style={styles.title}>{notice.title}</Text>
        <Text style={styles.text}>{notice.text}</Text>
      </View>
      <View>
        <TextButton
          text="DISMISS"
          textStyle={[CommonStyles.sansExtrabold, CommonStyles.errorModalClickableText]}
          paddingVertical={12 * scaleFactor}
          onPress={() => dismiss(status)}
        />
      </View>
    </View>
  )
}

/** Null as long as the break is far away. */
export function describeBreak(hos: HOS) {
  const times = getTimes(hos)
  const { timeAfter30MinuteBreakAllowed, driveTime30MinuteBreakMode: countsDriving } = hos.ruleSet
  const hours = (timeAfter30MinuteBreakAllowed ?? 0) / 3600
  switch (times.drivingBreakStatusWithoutCapping) {
    case DrivingStatus.Warning: {
      const left = extractTimeValues((times.timeToBreakRemainingWithoutCapping ?? 0) / 3600)
      const minutes = 60 * left.hours + left.minutes
      const time = `${minutes} ${minutes > 1 ? 'minutes' : 'minute'}`
      return {
        icon: 'exclamation-circle',
        color: drivingWarning,
        title: 'HOURS OF SERVICE VIOLATION WARNING',
        text: countsDriving
          ? `You can not drive more than ${hours} hours without a break and in ${time} you must take a 30 minute break.`
          : `You can not be on duty more than ${hours} hours without a break and in ${time} you must take a 30 minute off duty break.`,
      } as const
    }
    case DrivingStatus.Violation: {
      const begin = countsDriving ? 'You have driven' : 'You have been on duty'
      return {
        icon: 'warning',
        color: drivingViolation,
        title: 'HOURS OF SERVICE VIOLATION NOTICE',
        text: `${begin} over ${hours} hours without a break and are required by law to take at least a 30 minute break. Please do so as soon as possible.`,
      } as const
    }
    default:
      return null
  }
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8 * scaleFactor,
    padding: 10 * scaleFactor,
    borderRadius: 8 * scaleFactor,
    backgroundColor: Colors.mapPanelColor,
  },
  narrow: { flexDirection: 'column' },
  texts: { flex: 1 },
  title: {
    ...CommonStyles.sansBold,
    color: Colors.whiteColor,
    fontSize: Scaling.fontSizes.smallText,
  },
  text: {
    ...CommonStyles.openSansFont,
    color: Colors.whiteColor,
    fontSize: Scaling.fontSizes.smallText,
  },
})
