import {
  RESET_HOS,
  UPDATE_DRIVING_BREAK_VIOLATION,
  UPDATE_DRIVING_LIMIT_VIOLATION,
  UPDATE_DUTY_CYCLE_VIOLATION,
  UPDATE_DUTY_SHIFT_VIOLATION,
  UPDATE_HOS,
  UPDATE_HOS_SNAPSHOT,
} from 'app/actions/violations/types'
import { DrivingStatus } from 'app/models/log/violationConstants'
import type { HOS, HOSSnapshot } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

/** The driver's hours of service now. */
export interface ViolationsState {
  hosSnapshot: HOSSnapshot | null
  /** The values at the last refresh. */
  hos: HOS | null
  drivingBreakStatus: DrivingStatus
  drivingLimitStatus: DrivingStatus
  dutyShiftStatus: DrivingStatus
  dutyCycleStatus: DrivingStatus
  drivingBreakViolation: boolean
  drivingLimitViolation: boolean
  dutyShiftViolation: boolean
  dutyCycleViolation: boolean
  /** When the next warning or limit will be reached. */
  expectedHosStatusChangeAt: Temporal.Instant | null
}

const { Normal } = DrivingStatus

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

const setFlag =
  (name: keyof ViolationsState) =>
  (state: ViolationsState, { violation }: { violation: boolean }) => ({
    ...state,
    [name]: violation,
  })

export const violationsReducer = createDriverReducer<ViolationsState>(
  {
    [UPDATE_DRIVING_BREAK_VIOLATION]: setFlag('drivingBreakViolation'),
    [UPDATE_DRIVING_LIMIT_VIOLATION]: setFlag('drivingLimitViolation'),
    [UPDATE_DUTY_SHIFT_VIOLATION]: setFlag('dutyShiftViolation'),
    [UPDATE_DUTY_CYCLE_VIOLATION]: setFlag('dutyCycleViolation'),
    [UPDATE_HOS_SNAPSHOT]: (state, { hosSnapshot }: Pick<ViolationsState, 'hosSnapshot'>) => ({
      ...state,
      hosSnapshot,
    }),
    [UPDATE_HOS]: (state, { type, ...values }: { type: string }) => ({ ...state, ...values }),
    [RESET_HOS]: () => initialState,
  },
  initialState,
)
