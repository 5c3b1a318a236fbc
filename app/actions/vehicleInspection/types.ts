/*
 * Declares the action types of the inspection wizard, each with the payload that its action must
 * carry: the active list, the report being filled in and the lists of reports. Action creators and
 * the state's handling of them share these constants, so a payload changed here has to change on
 * both sides.
 */
import { actionType } from 'app/core/store'
import type { DVIR, User, Vehicle } from 'app/models/ModelRegistry'
import type { DVIRListType } from 'app/models/vehicleInspection/dvirConstants'
import type { WorkingDVIR } from 'app/models/vehicleInspection/workingDVIR'

export type ActiveListType = (typeof DVIRListType)[keyof typeof DVIRListType]

export const SET_ACTIVE_DVIR_LIST_TYPE = actionType<{ activeDVIRListType: ActiveListType }>(
  'vehicleInspection/SET_ACTIVE_DVIR_LIST_TYPE',
)
export const SET_WORKING_DVIR_TYPE = actionType<{ isNewDVIR: boolean }>(
  'vehicleInspection/SET_WORKING_DVIR_TYPE',
)
/**
 * Carries the report to start from, {} for a new one, whereas UPDATE_WORKING_DVIR may carry just
 * the changed values.
 */
export const BEGIN_WORKING_DVIR = actionType<{ isNewDVIR: boolean; DVIR: WorkingDVIR }>(
  'vehicleInspection/BEGIN_WORKING_DVIR',
)
export const UPDATE_WORKING_DVIR = actionType<{ DVIR: WorkingDVIR }>(
  'vehicleInspection/UPDATE_WORKING_DVIR',
)
export const SET_USER_DVIRS = actionType<{ user: User; DVIRs: readonly DVIR[] }>(
  'vehicleInspection/SET_USER_DVIRS',
)
export const SET_VEHICLE_DVIRS = actionType<{ vehicle: Vehicle | null; DVIRs: readonly DVIR[] }>(
  'vehicleInspection/SET_VEHICLE_DVIRS',
)
export const SET_DVIR_SCROLL_LIST = actionType<{ DVIRs: readonly DVIR[] }>(
  'vehicleInspection/SET_DVIR_SCROLL_LIST',
)
export const UPDATE_DVIR_LISTS = actionType<{ updatedDVIRs: readonly DVIR[] }>(
  'vehicleInspection/UPDATE_DVIR_LISTS',
)
