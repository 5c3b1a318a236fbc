/*
 * Estimates the time and distance of one drive of a trip and stores them in the state, or the
 * message of the failure in their place. The start is chosen from the trip itself or from the trip
 * before it in the queue, planDrive turns it into stops and options, and the legs from
 * calculateRoutes are added up. The route is dispatched first and the trip is looked up again
 * after that, because its plan may have changed during the calculation. Callers get an empty
 * result on success and an error otherwise.
 */
import { assert } from 'app/core/assert'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import type { DriveRoute, DriveStep } from 'app/models/tripWorkflow/tripSteps'
import { TripStepTypes } from 'app/models/tripWorkflow/tripWorkflowConstants'
import type { PlannedStop, RouteLeg } from 'app/services/navigation/types'
import type { AsyncAction, State } from 'app/types'
import { withBusyFlag } from '../busy'
import { calculateRoutes } from '../mapping/routes'
import { getPlannedStop, planDrive } from './planDrive'
import { SET_DRIVE_ROUTE } from './types'

const logger = getLogger('app.actions.tripWorkflow')

interface Result {
  /** Why the drive has no estimate. */
  error?: string
}

/** Calculates how long a drive of a trip takes, and stores the estimate in the trip's step. */
export const calculateRouteForStep =
  (workflow: TripWorkflow, stepIndex: number): AsyncAction<Result> =>
  async ({ dispatch, getState }) => {
    const state = getState()
    if (!findTrip(state, workflow)) {
      logger.debug(`workflow=${workflow.id} is neither active nor in the queue`)
      return { error: 'workflowNotFound' }
    }
    const step = workflow.progress?.steps[stepIndex]
    // This check stays outside the try block, so a wrong index rejects the action and isn't stored
    // as a route error.
    assert(step?.type === TripStepTypes.Drive, 'stepIndex out of range')
    let route: DriveRoute
    try {
      const plan = planDrive(step, workflow.config, findStart(state, workflow, step), state)
      // Nothing is dispatched in this case, so the step keeps the estimate it had.
      if (!plan) return { error: 'needLocation' }
      const { stops, options, isFromTruck } = plan
      const [legs, error] = await dispatch(calculateRoutes(stops, options, !isFromTruck))
      if (error !== null) throw new Error(error)
      // An empty list would add up to 0 and look like a drive that takes no time.
      assert(legs.length > 0, 'no routes found')
      route = describeLegs(legs)
    } catch (error) {
      route = describeFailure(error)
    }
    dispatch({ type: SET_DRIVE_ROUTE, workflow, stepIndex, route })
    const current = findTrip(getState(), workflow)
    // A trip that is gone by now gives undefined here and counts as changed too.
    if (current?.config.version !== workflow.config.version) return { error: 'workflowChanged' }
    return route.routeError === null ? {} : { error: route.routeError }
  }

export const calcualteRouteForStepWithBusy = (workflow: TripWorkflow, stepIndex: number) =>
  withBusyFlag('CALCULATING', calculateRouteForStep(workflow, stepIndex))

/**
 * Legs of 600 and 300 add up to a duration of 900, and distances are added the same way.
 */
export const describeLegs = (legs: readonly RouteLeg[]): DriveRoute => ({
  totalTravelDuration: legs.reduce((sum, { time }) => sum + time, 0),
  totalTravelDistance: legs.reduce((sum, { distance }) => sum + distance, 0),
  routeError: null,
})

export const describeFailure = (error: unknown): DriveRoute => ({
  totalTravelDuration: null,
  totalTravelDistance: null,
  routeError: toError(error).message,
})

const findTrip = ({ tripWorkflow }: State, { id }: TripWorkflow) =>
  [tripWorkflow.activeWorkflow, ...tripWorkflow.tripQueue].find(trip => trip?.id === id)

/** Returns null if the drive starts at the truck's position. */
function findStart(
  { tripWorkflow: { activeWorkflow, tripQueue } }: State,
  { config, id, progress }: TripWorkflow,
  drive: DriveStep,
): PlannedStop | null {
  // Steps are compared by identity, so the drive must come from this very progress object. The
  // index -1 finds no step.
  if (progress!.steps[progress!.activeStepIndex ?? -1] === drive) return null
  if (drive.fromWaypointId !== null) return getPlannedStop(config, drive.fromWaypointId)
  // A waiting trip starts where the one before it ends.
  const place = tripQueue.findIndex(trip => trip.id === id)
  // The first trip in the queue follows the active one, and the trip at place 2 follows the one at
  // place 1. The active trip isn't in the queue, has place -1 and gets null.
  const before = place > 0 ? tripQueue[place - 1] : place === 0 ? activeWorkflow : null
  const last = before?.progress?.steps.at(-1)
  return last?.type === TripStepTypes.Stop ? getPlannedStop(before!.config, last.waypointId) : null
}
