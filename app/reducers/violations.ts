/*
 * Collects the hours-of-service values of the driver in one flat state. They arrive in three ways:
 * a snapshot that is stored whole, a refresh whose values are merged over the state, and four
 * actions that each set one violation flag. RESET_HOS discards the lot and returns to the initial
 * state.
 */
import {
  RESET_HOS,
  UPDATE_DRIVING_BREAK_VIOLATION,
  UPDATE_DRIVING_LIMIT_VIOLATION,
  UPDATE_DUTY_CYCLE_VIOLATION,
  UPDATE_DUTY_SHIFT_VIOLATION,
  UPDATE_HOS,
  UPDATE_HOS_SNAPSHOT,
} from 'app/actions/violations/types'
import { on } from 'app/core/store'
import { DrivingStatus } from 'app/models/log/violationConstants'
import type { HOS, HOSSnapshot } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

/** The driver's current hours of service. */
export interface ViolationsState {
  hosSnapshot: HOSSnapshot | null
  /** The values from the latest refresh. */
  hos: HOS | null
  /**
   * The four violation actions leave the statuses alone.
   */
  drivingBreakStatus: DrivingStatus
  drivingLimitStatus: DrivingStatus
  dutyShiftStatus: DrivingStatus
  dutyCycleStatus: DrivingStatus
  /**
   * Set by an action of its own, so it can change without `drivingBreakStatus`. The other three
   * flags work alike.
   */
  drivingBreakViolation: boolean
  drivingLimitViolation: boolean
  dutyShiftViolation: boolean
  dutyCycleViolation: boolean
  /** When the next warning or limit will be reached. */
  expectedHosStatusChangeAt: Temporal.Instant | null
}

const { Normal } = DrivingStatus

/**
 * RESET_HOS returns this very object, so handlers must copy the state and not write to it.
 */
const initialState: ViolationsState = {
  hosSnapshot: null,
  hos: null,
  drivingBreakStatus: Normal,
  drivingLimitStatus: Normal,
  dutyShiftStatus: Normal,
  dutyCycleStatus: Normal,
  drivingBreakViolation: false,
  drivingLimitViolation: false,
  dutyShiftViolation: false,
  dutyCycleViolation: false,
  expectedHosStatusChangeAt: null,
}

/**
 * Builds the handler for one flag: `setFlag('dutyShiftViolation')` with a violation of true copies
 * the state and changes that key alone.
 */
const setFlag =
  (name: keyof ViolationsState) =>
  (state: ViolationsState, { violation }: { violation: boolean }) => ({
    ...state,
    [name]: violation,
  })

/**
 * UPDATE_HOS takes `type` out first, or the action's type would end up in the state. Fields that
 * the action leaves out keep their values.
 */
export const violationsReducer = createDriverReducer<ViolationsState>(
  [
    on(UPDATE_DRIVING_BREAK_VIOLATION, setFlag('drivingBreakViolation')),
    on(UPDATE_DRIVING_LIMIT_VIOLATION, setFlag('drivingLimitViolation')),
    on(UPDATE_DUTY_SHIFT_VIOLATION, setFlag('dutyShiftViolation')),
    on(UPDATE_DUTY_CYCLE_VIOLATION, setFlag('dutyCycleViolation')),
    on(UPDATE_HOS_SNAPSHOT, (state, { hosSnapshot }) => ({ ...state, hosSnapshot })),
    on(UPDATE_HOS, (state, { type, ...values }) => ({ ...state, ...values })),
    on(RESET_HOS, () => initialState),
  ],
  initialState,
)
