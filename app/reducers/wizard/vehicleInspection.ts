/*
 * Holds the inspection reports of one driver and of one vehicle, the list that the review screen
 * pages through, and two drafts. `workingDVIRIsNew` selects the draft that `getWorkingDVIR` reads
 * and `setWorkingDVIR` writes, so it has to be right before either is used. When reports change,
 * one action brings the three lists up to date together.
 */
import {
  type ActiveListType,
  BEGIN_WORKING_DVIR,
  SET_ACTIVE_DVIR_LIST_TYPE,
  SET_DVIR_SCROLL_LIST,
  SET_USER_DVIRS,
  SET_VEHICLE_DVIRS,
  SET_WORKING_DVIR_TYPE,
  UPDATE_DVIR_LISTS,
  UPDATE_WORKING_DVIR,
} from 'app/actions/vehicleInspection/types'
import { createReducer, on } from 'app/core/store'
import type { DVIR, User, Vehicle } from 'app/models/ModelRegistry'
import { DVIRListType } from 'app/models/vehicleInspection/dvirConstants'
import {
  getReporterId,
  isSameTruck,
  mergeDVIRs,
  replaceDVIRs,
} from 'app/models/vehicleInspection/dvirLists'
import type { WorkingDVIR } from 'app/models/vehicleInspection/workingDVIR'

export interface VehicleInspectionState {
  activeDVIRListType: ActiveListType
  /** The driver whose reports are in `userDVIRs`. Both lists are sorted oldest first. */
  DVIRUser: User | null
  userDVIRs: readonly DVIR[]
  /**
   * The vehicle whose reports are in `vehicleDVIRs`. Both are set by one action, so they stay in
   * step.
   */
  DVIRVehicle: Vehicle | null
  vehicleDVIRs: readonly DVIR[]
  /** The reports that the review screen pages through, in this order. */
  DVIRScrollList: readonly DVIR[]
  /**
   * Switching it keeps both drafts.
   */
  workingDVIRIsNew: boolean
  /** A new inspection, and a report that the driver edits. */
  workingDVIRs: { new: WorkingDVIR; edited: WorkingDVIR }
}

/**
 * BEGIN_WORKING_DVIR sets the flag before it calls `setWorkingDVIR`, or the draft would land in
 * the wrong place. It replaces that draft as a whole, whereas UPDATE_WORKING_DVIR merges the given
 * fields over the current one and keeps the rest.
 */
export const vehicleInspectionWizardReducer = createReducer<VehicleInspectionState>(
  [
    on(SET_ACTIVE_DVIR_LIST_TYPE, (state, { activeDVIRListType }) => ({
      ...state,
      activeDVIRListType,
    })),
    on(SET_WORKING_DVIR_TYPE, (state, { isNewDVIR }) => ({
      ...state,
      workingDVIRIsNew: isNewDVIR,
    })),
    on(BEGIN_WORKING_DVIR, (state, { isNewDVIR, DVIR }) =>
      setWorkingDVIR({ ...state, workingDVIRIsNew: isNewDVIR }, DVIR),
    ),
    on(UPDATE_WORKING_DVIR, (state, { DVIR }) =>
      setWorkingDVIR(state, { ...getWorkingDVIR(state), ...DVIR }),
    ),
    on(SET_USER_DVIRS, (state, { user, DVIRs }) => ({
      ...state,
      DVIRUser: user,
      userDVIRs: DVIRs,
    })),
    on(SET_VEHICLE_DVIRS, (state, { vehicle, DVIRs }) => ({
      ...state,
      DVIRVehicle: vehicle,
      vehicleDVIRs: DVIRs,
    })),
    on(SET_DVIR_SCROLL_LIST, (state, { DVIRs }) => ({ ...state, DVIRScrollList: DVIRs })),
    on(UPDATE_DVIR_LISTS, (state, { updatedDVIRs }) => {
      const { DVIRUser, DVIRVehicle } = state
      // Decides whether a report belongs in the driver's list. Without a driver, none does.
      const isUsers = (dvir: DVIR) =>
        DVIRUser !== null && dvir.reportingUserRemoteId === getReporterId(DVIRUser)
      // Compares by truck rather than by object. Without a vehicle, no report belongs in the list.
      const isVehicles = (dvir: DVIR) =>
        DVIRVehicle !== null && isSameTruck(dvir.vehicle, DVIRVehicle)
      // The scroll list gets no such test, because it isn't tied to a driver or vehicle.
      return {
        ...state,
        userDVIRs: mergeDVIRs(state.userDVIRs, updatedDVIRs, isUsers),
        vehicleDVIRs: mergeDVIRs(state.vehicleDVIRs, updatedDVIRs, isVehicles),
        DVIRScrollList: replaceDVIRs(state.DVIRScrollList, updatedDVIRs),
      }
    }),
  ],
  {
    activeDVIRListType: DVIRListType.ByDriver,
    DVIRUser: null,
    userDVIRs: [],
    DVIRVehicle: null,
    vehicleDVIRs: [],
    DVIRScrollList: [],
    workingDVIRIsNew: true,
    workingDVIRs: { new: {}, edited: {} },
  },
)

/** Returns the inspection that the driver is working on. */
export const getWorkingDVIR = ({ workingDVIRs, workingDVIRIsNew }: VehicleInspectionState) =>
  workingDVIRIsNew ? workingDVIRs.new : workingDVIRs.edited

function setWorkingDVIR(state: VehicleInspectionState, DVIR: WorkingDVIR): VehicleInspectionState {
  // With the flag at false, 'edited' is replaced and 'new' remains the same object.
  const current = state.workingDVIRIsNew ? 'new' : 'edited'
  return { ...state, workingDVIRs: { ...state.workingDVIRs, [current]: DVIR } }
}
