import { createReducer } from 'app/core/store'

export interface ReviewLogState {
  logDate: string
  /** As loaded. */
  initialDutyStatusEvents: readonly object[]
  /** As edited so far. */
  dutyStatusEvents: readonly object[]
  editEventToken: number
  /** What an edit step can go back to. */
  savedDutyStatusEvents: readonly object[] | null
  savedEditEventToken: number | null
  fleetManagerLogHeaderEdits: { issues: readonly object[]; fields: object } | null
  unidentifiedDrivingRecords: readonly object[]
  fleetManagerLogEdits: readonly object[]
  assignEldEvents: readonly object[]
  prelockedDrivingTimeRequestlockInstanceId: string | null
}

export const reviewLogWizardReducer = createReducer<ReviewLogState>(
  {},
  {
    logDate: '',
    initialDutyStatusEvents: [],
    dutyStatusEvents: [],
    editEventToken: 0,
    savedDutyStatusEvents: null,
    savedEditEventToken: null,
    fleetManagerLogHeaderEdits: null,
    unidentifiedDrivingRecords: [],
    fleetManagerLogEdits: [],
    assignEldEvents: [],
    prelockedDrivingTimeRequestlockInstanceId: null,
  },
)
