import type { TripWorkflow } from 'app/models/ModelRegistry'
import { SET_TASK_FORM_CURRENT_PAGE, SET_TRIPS } from './types'

export { buildTripWorkflowEvent, type NewTripEvent } from './buildTripWorkflowEvent'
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
export { loadTrips, readTripEvents } from './loadTrips'
export { startTask } from './startTask'
export { debugStartNextTrip, startTrip } from './startTrip'
export { startTripNavigation } from './startTripNavigation'
export type { TripWorkflowUpdater } from './TripWorkflowUpdater'
export * from './types'
export { updateActiveTripWorkflow, updateDefaultTripWorkflow } from './updateTripWorkflow'

export const setTripQueue = (trips: readonly TripWorkflow[]) => ({ type: SET_TRIPS, trips })

export const setTaskFormCurrentPage = (currentPage: number) => ({
  type: SET_TASK_FORM_CURRENT_PAGE,
  currentPage,
})
