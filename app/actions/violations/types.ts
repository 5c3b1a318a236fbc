/*
 * Declares the actions by which `updateHOS` brings the hours of service into the store, and one
 * for cycles and shifts. An update first replaces the snapshot if it is outdated, then stores the
 * hours calculated from it, and last switches the violations that have changed. Without a
 * snapshot, or under unknown rules, a reset takes the place of the hours.
 */
import { actionType } from 'app/core/store'
import type { HosState } from 'app/reducers/hos'
import type { ViolationsState } from 'app/reducers/violations'

export const UPDATE_DRIVING_BREAK_VIOLATION = actionType<{ violation: boolean }>(
  'violations/UPDATE_DRIVING_BREAK_VIOLATION',
)
/**
 * Unlike the other three violations, this one can stay true after the driver has stopped driving.
 */
export const UPDATE_DRIVING_LIMIT_VIOLATION = actionType<{ violation: boolean }>(
  'violations/UPDATE_DRIVING_LIMIT_VIOLATION',
)
export const UPDATE_DUTY_SHIFT_VIOLATION = actionType<{ violation: boolean }>(
  'violations/UPDATE_DUTY_SHIFT_VIOLATION',
)
export const UPDATE_DUTY_CYCLE_VIOLATION = actionType<{ violation: boolean }>(
  'violations/UPDATE_DUTY_CYCLE_VIOLATION',
)
/**
 * The snapshot is null if there is no current log.
 */
export const UPDATE_HOS_SNAPSHOT = actionType<Pick<ViolationsState, 'hosSnapshot'>>(
  'violations/UPDATE_HOS_SNAPSHOT',
)
export const UPDATE_HOS =
  actionType<
    Pick<
      ViolationsState,
      | 'hos'
      | 'drivingBreakStatus'
      | 'drivingLimitStatus'
      | 'dutyShiftStatus'
      | 'dutyCycleStatus'
      | 'expectedHosStatusChangeAt'
    >
  >('violations/UPDATE_HOS')
export const RESET_HOS = actionType('violations/RESET_HOS')
export const UPDATE_CYCLES_SHIFTS = actionType<HosState>('hos/UPDATE_CYCLES_SHIFTS')
