/*
 * Gathers the trip actions behind a single import path, so that callers needn't know which module
 * holds which action.
 */
import { SET_TASK_FORM_CURRENT_PAGE } from './types'

export type { NewTripEvent } from './buildTripWorkflowEvent'
export { calcualteRouteForStepWithBusy, calculateRouteForStep } from './calculateRoute'
export {
  arriveAtDestination,
  autoArriveAtDestination,
  continueDriving,
  startDriving,
} from './drives'
export { cancelActiveTask, completeTask, completeTripConfigTask, skipTask } from './endTask'
export { endTrip } from './endTrip'
export { getPosition, getTripFormExecutionContext } from './formContext'
export { loadTrips, setTripQueue } from './loadTrips'
export { openTask } from './openTask'
export { startTask } from './startTask'
export { debugStartNextTrip, startTrip } from './startTrip'
export { startTripNavigation } from './startTripNavigation'
export * from './types'
export { updateActiveTripWorkflow } from './updateTripWorkflow'

/**
 * Passes the page on without a range check, so the caller has to keep it within the form's pages.
 * Counting starts at 1, as in startTask's `withoutForm`.
 */
export const setTaskFormCurrentPage = (currentPage: number) => ({
  type: SET_TASK_FORM_CURRENT_PAGE,
  currentPage,
})
