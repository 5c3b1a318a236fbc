import { UPDATE_WORKING_DVIR } from 'app/actions/vehicleInspection/types'
import { createReducer, on } from 'app/core/store'
import type { User, Vehicle } from 'app/models/ModelRegistry'

export interface VehicleInspectionState {
  activeDVIRListType: string
  /** Whose reports `userDVIRs` holds; oldest first, as all lists here. */
  DVIRUser: User | null
  DVIRVehicle: Vehicle | null
  userDVIRs: readonly object[]
  vehicleDVIRs: readonly object[]
  /** What the review screen pages through. */
  DVIRScrollList: readonly object[]
  workingDVIRIsNew: boolean
  workingDVIRs: { new: object; edited: object }
}

export const vehicleInspectionWizardReducer = createReducer<VehicleInspectionState>(
  [
    on(UPDATE_WORKING_DVIR, (state, { DVIR }) => {
      const current = state.workingDVIRIsNew ? 'new' : 'edited'
      const workingDVIR = { ...state.workingDVIRs[current], ...DVIR }
      return { ...state, workingDVIRs: { ...state.workingDVIRs, [current]: workingDVIR } }
    }),
  ],
  {
    activeDVIRListType: 'listByDriver',
    DVIRUser: null,
    DVIRVehicle: null,
    userDVIRs: [],
    vehicleDVIRs: [],
    DVIRScrollList: [],
    workingDVIRIsNew: true,
    workingDVIRs: { new: {}, edited: {} },
  },
)
