import { remember } from 'app/core/remember'
import { extractTimeValues, RoundingType } from 'app/core/time/hours'
import { DrivingAlertTypes, DrivingStatus } from 'app/models/log/violationConstants'
import type { HOS } from 'app/models/ModelRegistry'
import type { DrivingAlertProps } from 'app/ui/log/DrivingAlert'
import { Colors } from 'app/ui/theme'

/** The limits that the dashboards show as dials. */
export const DialType = {
  TimeToBreak: 'timeToBreak',
  Driving: 'driving',
  DutyShift: 'dutyShift',
  DutyCycle: 'dutyCycle',
} as const

export type DialType = (typeof DialType)[keyof typeof DialType]

export interface HosDial {
  type: DialType
  /** Shown above the time in the large dial. */
  title: string
  /** Shown inside the small dial, in three lines. */
  label: string
  /** Shown above the dial next to the map, in two lines. */
  sideLabel: string
  color: string
  /** The color of the used part of the ring. Once the limit is exceeded, that is the whole ring. */
  fadeColor: string
  /** The used part of the ring in degrees. */
  value: number
  /** In hours. Null if the hours of service are unknown. */
  remaining: number | null
}

const { drivingNormal, drivingWarning, drivingViolation, drivingViolationFade, offDuty } =
  Colors.dutyStatusColors
const { Normal, Warning, Violation } = DrivingStatus

const colors: Record<DrivingStatus, string> = {
  normal: drivingNormal,
  warning: drivingWarning,
  violation: drivingViolation,
}

const names: Record<DialType, readonly [string, string]> = {
  [DialType.TimeToBreak]: ['Driving', 'Break'],
  [DialType.Driving]: ['Driving', 'Limit'],
  [DialType.DutyShift]: ['On Duty', 'Shift'],
  [DialType.DutyCycle]: ['On Duty', 'Cycle'],
}

const shortNames: Record<DialType, string> = {
  [DialType.TimeToBreak]: 'Break',
  [DialType.Driving]: 'Drive',
  [DialType.DutyShift]: 'Shift',
  [DialType.DutyCycle]: 'Cycle',
}

const unknownDials: readonly HosDial[] = [
  DialType.Driving,
  DialType.DutyShift,
  DialType.DutyCycle,
].map(type => ({
  type,
  title: names[type].join(' '),
  label: names[type].join('\n').toUpperCase(),
  sideLabel: shortNames[type],
  color: Colors.offWhiteColor,
  fadeColor: Colors.circleFadeColor,
  value: 360,
  remaining: null,
}))

/** Returns the dials in order. The first one is shown large until the driver chooses another. */
export const getDials = (hos: HOS | null) => (hos ? describeDials(hos) : unknownDials)

/** Returns the dial to show large. */
export function findDial(hos: HOS | null, chosen: DialType | null): HosDial {
  const dials = getDials(hos)
  return dials.find(({ type }) => type === chosen) ?? dials[0]
}

const describeDials = remember((hos: HOS): readonly HosDial[] => {
  const { ruleSet } = hos
  const hasBreak = isBreakRequired(hos)
  const times = getTimes(hos)
  const dials = [
    createDial(
      DialType.Driving,
      ruleSet.shiftDrivingTimeAllowed,
      times.shiftDrivingTimeRemaining,
      times.drivingLimitStatus,
    ),
    createDial(
      DialType.DutyShift,
      ruleSet.shiftTimeAllowed,
      times.shiftTimeRemaining,
      times.dutyShiftStatus,
    ),
    createDial(
      DialType.DutyCycle,
      ruleSet.cycleOnDutyTimeAllowed,
      times.cycleOnDutyTimeRemaining,
      times.dutyCycleStatus,
    ),
  ]
  if (!hasBreak) return dials
  const breakDial = createDial(
    DialType.TimeToBreak,
    ruleSet.timeAfter30MinuteBreakAllowed!,
    times.timeToBreakRemaining,
    times.drivingBreakStatus,
  )
  const texts = ruleSet.driveTime30MinuteBreakMode
    ? { sideLabel: '30 Min\nBreak' }
    : {
        title: 'Time to Next Break',
        label: 'TIME\nTO NEXT\nBREAK',
        sideLabel: 'Time to\nBreak',
      }
  return [{ ...breakDial, ...texts }, ...dials]
})

function createDial(
  type: DialType,
  allowedSeconds: number,
  secondsLeft: number | null,
  status: DrivingStatus,
): HosDial {
  const allowed = allowedSeconds / 3600
  const remaining = secondsLeft === null ? allowed : secondsLeft / 3600
  return {
    type,
    title: `${allowed} Hour ${names[type].join(' ')}`,
    label: [`${allowed} HR`, ...names[type]].join('\n').toUpperCase(),
    sideLabel: `${allowed} Hour\n${shortNames[type]}`,
    color: colors[status],
    fadeColor: status === Violation ? drivingViolationFade : Colors.circleFadeColor,
    value: ((allowed - remaining) / allowed) * 360,
    remaining,
  }
}

/** Returns the times and statuses that both the dials and the alerts are based on. */
export const getTimes = remember((hos: HOS) =>
  hos.remainingTimesAndStatuses({
    useCappedBreakTime: isBreakRequired(hos),
    useCappedDrivingTime: true,
  }),
)

const isBreakRequired = ({ ruleSet }: HOS) => ruleSet.isRestBreakRequired && !ruleSet.isExempt

/** Returns true if any time without driving counts as the break, not only time off duty. */
export const countsAnyRestAsBreak = (hos: HOS) =>
  isBreakRequired(hos) && hos.ruleSet.driveTime30MinuteBreakMode

/** Returns `Violation` if any limit is exceeded, and `Normal` otherwise. */
export function getOverallStatus(hos: HOS | null): DrivingStatus {
  if (!hos || hos.ruleSet.isExempt) return Normal
  const { drivingBreakStatus, drivingLimitStatus, dutyShiftStatus, dutyCycleStatus } = getTimes(hos)
  const statuses = [drivingBreakStatus, drivingLimitStatus, dutyShiftStatus, dutyCycleStatus]
  return statuses.includes(Violation) ? Violation : Normal
}

/**
 * Returns when the break is due, in hours since the start of the shift. Returns null if it isn't
 * due within the shift.
 */
export function getBreakMark(hos: HOS) {
  if (!isBreakRequired(hos)) return null
  const { shiftTimeAllowed, timeAfter30MinuteBreakAllowed } = hos.ruleSet
  const shiftUsed = shiftTimeAllowed - (hos.shiftTimeRemaining ?? shiftTimeAllowed)
  const timeToBreak = hos.timeAfter30MinuteBreakRemaining ?? timeAfter30MinuteBreakAllowed!
  const breakTime = (shiftUsed + timeToBreak) / 3600
  const dutyShiftLength = shiftTimeAllowed / 3600
  if (breakTime <= 0 || breakTime >= dutyShiftLength) return null
  return { breakTime, dutyShiftLength, markerColor: getBreakColor(hos) ?? offDuty }
}

/** Returns a notice if the break is near or due, or null otherwise. */
export function getBreakNotice(hos: HOS) {
  const color = getBreakColor(hos)
  if (!color) return null
  const isNear = hos.timeAfter30MinuteBreakWarningLevel === Warning
  return { text: `30 MIN BREAK ${isNear ? 'APPROACHING' : 'REQUIRED'}`, color }
}

function getBreakColor(hos: HOS) {
  return hos.timeAfter30MinuteBreakWarningLevel === Normal ? null : getDials(hos)[0].color
}

/** Returns an alert for each limit that is near or exceeded. */
export const getAlerts = (hos: HOS | null) => (hos ? describeAlerts(hos) : [])

const describeAlerts = remember((hos: HOS): readonly DrivingAlertProps[] => {
  const times = getTimes(hos)
  const splitBreak = times.secondSplitSleeperBreakLength
  // Only this rest avoids the violation, so show the alert no matter how much time is left.
  const isSplitBreakNeeded = splitBreak !== null && times.dutyShiftStatus === Normal
  const dutyShiftStatus = isSplitBreakNeeded ? Warning : times.dutyShiftStatus
  const alerts = [
    createAlert(
      times.drivingBreakAlertType,
      times.drivingBreakStatusWithoutCapping,
      times.timeToBreakRemainingWithoutCapping,
    ),
    createAlert(
      DrivingAlertTypes.DrivingLimit,
      times.drivingLimitStatusWithoutCapping,
      times.shiftDrivingTimeRemainingWithoutCapping,
    ),
    {
      ...createAlert(times.dutyShiftAlertType, dutyShiftStatus, times.shiftTimeRemaining),
      ...(splitBreak !== null && describeSplitBreak(splitBreak)),
    },
    createAlert(DrivingAlertTypes.DutyCycle, times.dutyCycleStatus, times.cycleOnDutyTimeRemaining),
  ]
  return alerts.filter(({ drivingStatus }) => drivingStatus !== Normal)
})

function createAlert(
  alertType: DrivingAlertProps['alertType'],
  drivingStatus: DrivingStatus,
  secondsLeft: number | null,
): DrivingAlertProps {
  const timeLeft = drivingStatus === Warning ? extractTimeValues(secondsLeft! / 3600) : null
  return { alertType, drivingStatus, hours: timeLeft?.hours, minutes: timeLeft?.minutes }
}

/** Rounds up, so that a driver who rests for as long as the alert says has rested enough. */
function describeSplitBreak(seconds: number) {
  const { hours, minutes } = extractTimeValues(seconds / 3600, RoundingType.Ceiling)
  return { splitBreakHours: hours, splitBreakMinutes: minutes }
}
