import { createDriverReducer } from './createDriverReducer'

type DrivingStatus = 'normal' | 'warning' | 'violation'

export interface ViolationsState {
  hosSnapshot: object | null
  /** The values at the last refresh. */
  hos: object | null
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

export const violationsReducer = createDriverReducer<ViolationsState>(
  {},
  {
    hosSnapshot: null,
    hos: null,
    drivingBreakStatus: 'normal',
    drivingLimitStatus: 'normal',
    dutyShiftStatus: 'normal',
    dutyCycleStatus: 'normal',
    drivingBreakViolation: false,
    drivingLimitViolation: false,
    dutyShiftViolation: false,
    dutyCycleViolation: false,
    expectedHosStatusChangeAt: null,
  },
)
