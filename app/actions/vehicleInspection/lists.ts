import type { DVIR } from 'app/models/ModelRegistry'
import {
  type ActiveListType,
  SET_ACTIVE_DVIR_LIST_TYPE,
  SET_DVIR_SCROLL_LIST,
  UPDATE_DVIR_LISTS,
} from './types'

export const setActiveDVIRListType = (activeDVIRListType: ActiveListType) => ({
  type: SET_ACTIVE_DVIR_LIST_TYPE,
  activeDVIRListType,
})

/** Sets the reports that the review screen pages through, in this order. */
export const setDVIRScrollList = (DVIRs: readonly DVIR[]) => ({ type: SET_DVIR_SCROLL_LIST, DVIRs })

/** Shows changed and new reports in the lists where they belong. */
export const updateDVIRLists = (updatedDVIRs: readonly DVIR[]) => ({
  type: UPDATE_DVIR_LISTS,
  updatedDVIRs,
})
