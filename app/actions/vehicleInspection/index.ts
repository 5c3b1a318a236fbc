/*
 * Gathers the actions for inspection reports under one import path, and adds two plain action
 * creators for the lists.
 */
import type { DVIR } from 'app/models/ModelRegistry'
import { type ActiveListType, SET_ACTIVE_DVIR_LIST_TYPE, SET_DVIR_SCROLL_LIST } from './types'

export { loadUserDVIRs, loadVehicleDVIRs, refreshActiveDVIRList } from './loadDVIRs'
export { saveWorkingDVIR } from './saveWorkingDVIR'
export { sendDVIRUpdate } from './sendDVIRUpdate'
export { signDVIRAsFollowupDriver, signDVIRAsMechanic } from './signDVIR'
export * from './types'
export * from './workingDVIR'

/**
 * `refreshActiveDVIRList` goes by the `activeDVIRListType` in the state: `ByDriver` reloads the
 * driver's reports, other values those of a truck.
 */
export const setActiveDVIRListType = (activeDVIRListType: ActiveListType) => ({
  type: SET_ACTIVE_DVIR_LIST_TYPE,
  activeDVIRListType,
})

/** What the review screen pages through, in this order. */
export const setDVIRScrollList = (DVIRs: readonly DVIR[]) => ({ type: SET_DVIR_SCROLL_LIST, DVIRs })
