/*
 * Holds the label and colors for each duty status, and a separate red look for driving in
 * violation. Callers go through getStatusLook, which chooses between the two.
 */
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { Colors } from 'app/ui/theme'

export interface StatusLook {
  label: string
  /** Color of the label and the icons. */
  color: string
  /** Colors of the three circles, starting with the inner one. */
  dot: readonly [string, string, string]
}

const { drivingNormal, drivingViolation, offDuty, sleeperBerth, onDuty } = Colors.dutyStatusColors

/**
 * Shared by statuses that differ only in their label.
 */
const off = { color: offDuty, dot: ['#3395FF', '#007AFF', '#0062CC'] } as const
const on = { color: onDuty, dot: ['#EDB65E', '#F39C12', '#CC7F05'] } as const

/**
 * The Record type makes the compiler reject a duty status that has no look.
 */
const looks: Record<DutyStatus, StatusLook> = {
  driving: {
    label: 'ON DUTY DRIVING',
    color: drivingNormal,
    dot: ['#73E0A4', '#34D27B', '#229857'],
  },
  offDuty: { label: 'OFF DUTY', ...off },
  personalConveyance: { label: 'OFF DUTY PERSONAL CONVEYANCE', ...off },
  sleeperBerth: {
    label: 'SLEEPER BERTH',
    color: sleeperBerth,
    dot: ['#C1C0F0', '#9694D7', '#8180E2'],
  },
  onDuty: { label: 'ON DUTY NOT DRIVING', ...on },
  yardMove: { label: 'ON DUTY YARD MOVE', ...on },
  '': { label: 'UNKNOWN', color: '#ADADAD', dot: ['#ADADAD', '#757571', '#4A4A4A'] },
}

/**
 * Keeps the label of normal driving. The spread has to come first, or it would overwrite the red
 * colors.
 */
const violation: StatusLook = {
  ...looks.driving,
  color: drivingViolation,
  dot: ['#ED7669', '#E74C3C', '#D62C1A'],
}

/**
 * The flag matters for driving only: an on-duty status with isViolation set still gets its usual
 * look.
 */
export function getStatusLook(dutyStatus: DutyStatus, isViolation = false): StatusLook {
  return isViolation && dutyStatus === DutyStatus.Driving ? violation : looks[dutyStatus]
}
