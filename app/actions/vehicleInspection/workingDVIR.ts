import { assert } from 'app/core/assert'
import type { DVIR } from 'app/models/ModelRegistry'
import {
  carryOver,
  findOpenTrailerDefects,
  isSamePart,
} from 'app/models/vehicleInspection/carryOver'
import {
  DVIRCarrier,
  type DVIRDefect,
  DVIRSignature,
  type DVIRTrailer,
} from 'app/models/vehicleInspection/DVIRParts'
import { getReporterId, sortDefects } from 'app/models/vehicleInspection/dvirLists'
import { toWorkingDVIR, type WorkingDVIR } from 'app/models/vehicleInspection/workingDVIR'
import { getWorkingDVIR } from 'app/reducers/wizard/vehicleInspection'
import type { AsyncAction, FunctionAction, State } from 'app/types'
import { loadUserDVIRs } from './loadDVIRs'
import { BEGIN_WORKING_DVIR, SET_WORKING_DVIR_TYPE, UPDATE_WORKING_DVIR } from './types'

/** Starts an empty report. */
export const beginNewDVIR = () => ({ type: BEGIN_WORKING_DVIR, isNewDVIR: true, DVIR: {} })

/** Starts to correct a report that is waiting for its review. */
export const beginDVIREdit = (dvir: DVIR) => ({
  type: BEGIN_WORKING_DVIR,
  isNewDVIR: false,
  DVIR: toWorkingDVIR(dvir),
})

/**
 * Selects whether the next changes are for the new report or for the one that is being corrected.
 */
export const setWorkingDVIRType = (isNewDVIR: boolean) => ({
  type: SET_WORKING_DVIR_TYPE,
  isNewDVIR,
})

/** Changes values in the inspection report that the driver is filling in. */
export const updateWorkingDVIR = (DVIR: WorkingDVIR) => ({ type: UPDATE_WORKING_DVIR, DVIR })

/**
 * Sets when, where and on which vehicle the inspection is made. A new report is assigned to the
 * current driver and carrier.
 */
export const setUpWorkingDVIR =
  (inspection: WorkingDVIR): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    const { carrier, user, wizard } = getState()
    assert(carrier && user, 'user or carrier missing')
    const owner = {
      carrierId: carrier.id,
      carrier: DVIRCarrier.fromCarrier(carrier),
      userId: user.id,
    }
    const isNew = wizard.vehicleInspection?.workingDVIRIsNew
    dispatch(updateWorkingDVIR({ ...inspection, ...(isNew && owner) }))
  }

/** Adds the trailers and unresolved defects from earlier reports of the truck. */
export const initializeWorkingDVIRWithUnresolvedDefects =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    // The list may not have been loaded yet, or may be older than the latest sync.
    await dispatch(loadUserDVIRs({ showBusy: false }))
    const wizard = getWizard(getState())
    dispatch(updateWorkingDVIR(carryOver(getWorkingDVIR(wizard), wizard)))
  }

export const addTrailerAndUnresolvedDefectsToWorkingDVIR =
  (trailer: DVIRTrailer): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    const wizard = getWizard(getState())
    const { trailers = [], defects = [] } = getWorkingDVIR(wizard)
    if (trailers.some(({ unitNumber }) => unitNumber === trailer.unitNumber)) return
    const open = findOpenTrailerDefects(trailer, wizard)
    dispatch(
      updateWorkingDVIR({
        trailers: [...trailers, trailer],
        defects: sortDefects([...defects, ...open]),
      }),
    )
  }

export const removeTrailerFromWorkingDVIR =
  (unitNumber: string): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    const { trailers = [], defects = [] } = getWorkingDVIR(getWizard(getState()))
    dispatch(
      updateWorkingDVIR({
        trailers: trailers.filter(trailer => trailer.unitNumber !== unitNumber),
        defects: defects.filter(({ trailer }) => trailer !== unitNumber),
      }),
    )
  }

export const removeDefectFromWorkingDVIR = (defect: DVIRDefect) =>
  changeDefects(defects => defects.filter(other => !isSamePart(other, defect)))

/** Adds a defect, or replaces the one that was reported for the same part. */
export const updateDefectInWorkingDVIR = (defect: DVIRDefect) =>
  changeDefects(defects =>
    sortDefects([...defects.filter(other => !isSamePart(other, defect)), defect]),
  )

/** Signs the report for the logged-in driver. */
export const signWorkingDVIR =
  (signatureData: string, notes: string): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    const { user } = getState()
    assert(user, 'user missing')
    const { firstName, lastName } = user
    const time = Temporal.Now.instant()
    dispatch(
      updateWorkingDVIR({
        reportingUserRemoteId: getReporterId(user),
        reportingSignature: new DVIRSignature({ firstName, lastName, notes, signatureData, time }),
      }),
    )
  }

const changeDefects =
  (change: (defects: readonly DVIRDefect[]) => DVIRDefect[]): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    const { defects = [] } = getWorkingDVIR(getWizard(getState()))
    dispatch(updateWorkingDVIR({ defects: change(defects) }))
  }

function getWizard({ wizard }: State) {
  assert(wizard.vehicleInspection, 'no inspection is open')
  return wizard.vehicleInspection
}
