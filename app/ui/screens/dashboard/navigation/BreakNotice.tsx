import { extractTimeValues } from 'app/core/time/hours'
import { DrivingStatus } from 'app/models/log/violationConstants'
import type { HOS } from 'app/models/ModelRegistry'
import { useAppSelector } from 'app/ui/hooks/store'
import { Colors } from 'app/ui/theme'
import { useEffect, useState } from 'react'
import { getTimes } from '../dialValues'
import { MapNotice } from './MapNotice'

const { drivingWarning, drivingViolation } = Colors.dutyStatusColors

/** Shows a notice once when the break is near, and once when it is overdue. */
export function BreakNotice() {
  const hos = useAppSelector(state => state.violations.hos)
  const status = useAppSelector(state => state.violations.drivingBreakStatus)
  const [dismissed, dismiss] = useState<typeof status | null>(null)
  // Show the notice again for the next break.
  if (dismissed !== null && dismissed !== status) dismiss(null)
  // The next break may also be due before the driver sees the map again.
  useEffect(() => () => dismiss(null), [])
  const notice = hos && describeBreak(hos)
  if (!notice || dismissed === status) return null
  return <MapNotice {...notice} onDismiss={() => dismiss(status)} />
}

/** Returns the notice for a break that is near or overdue, or null otherwise. */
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
