import { getLogger } from 'app/core/logging'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { SET_TASK_FORM_CURRENT_PAGE, SET_TRIPS, TASK_ENDED } from './types'

export { buildTripWorkflowEvent, type NewTripEvent } from './buildTripWorkflowEvent'
export { getPosition, getTripFormExecutionContext } from './formContext'
export { loadTrips, readTripEvents } from './loadTrips'
export type { TripWorkflowUpdater } from './TripWorkflowUpdater'
export * from './types'
export { updateActiveTripWorkflow, updateDefaultTripWorkflow } from './updateTripWorkflow'

const logger = getLogger('app.actions.tripWorkflow')

export const setTripQueue = (trips: readonly TripWorkflow[]) => ({ type: SET_TRIPS, trips })

export const setTaskFormCurrentPage = (currentPage: number) => ({
  type: SET_TASK_FORM_CURRENT_PAGE,
  currentPage,
})

/** Ends the task at hand without a record of it. */
export const cancelActiveTask =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { activeTaskId } = getState().tripWorkflow
    logger.debug(`cancelling active task=${activeTaskId}`)
    dispatch({ type: TASK_ENDED, taskId: activeTaskId })
  }
