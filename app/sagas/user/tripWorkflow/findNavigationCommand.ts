import { stopNavigation } from 'app/actions/mapping'
import {
  calculateRouteForStep,
  continueDriving,
  startTripNavigation,
} from 'app/actions/tripWorkflow'
import { getPlannedStop } from 'app/actions/tripWorkflow/planDrive'
import { remember } from 'app/core/remember'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { findChangedDrive, findReadyDrive, isOnTrip } from 'app/models/tripWorkflow/currentStep'
import type { DriveStep } from 'app/models/tripWorkflow/tripSteps'
import { hasArrived } from 'app/reducers/mapping'
import type { AsyncAction, State } from 'app/types'

/**
 * A command that the trip needs the navigation to run now. If it's still needed after that, it has
 * failed.
 */
export interface NavigationCommand {
  /**
   * Identifies the command. A failed command waits before it is retried. A command with another
   * name, for example for a new route, runs right away.
   */
  name: string
  /** The route that the driver is guided along after the command, or null. */
  route: string | null
  action: AsyncAction<unknown>
}

/**
 * Returns the command that the navigation has to run next, or null. `guidedRoute` is the route that
 * the trip has started guidance for.
 */
export function findNavigationCommand(
  state: State,
  guidedRoute: string | null,
): NavigationCommand | null {
  const { carrier, device, eld, mapping, vehicle } = state
  // If the carrier doesn't use trips, the driver chooses the destination.
  const activeWorkflow = carrier?.isTripWorkflowEnabled ? state.tripWorkflow.activeWorkflow : null
  const { hasChanged, route, estimate } = activeWorkflow ? getNeeds(activeWorkflow) : noNeeds
  if (hasChanged && device.connectedTo && vehicle?.remoteId)
    return { name: 'continue', route: guidedRoute, action: continueDriving() }

  if (mapping.isNavigating) {
    // On a trip, guidance doesn't end at the stop, but when the driver ends the drive.
    const isOver = guidedRoute ? guidedRoute !== route : activeWorkflow || hasArrived(mapping)
    return isOver ? { name: 'stop', route: guidedRoute, action: stopNavigation() } : null
  }
  const isReady = mapping.isReady && mapping.isReadyToAddStops && !mapping.isCalculating
  if (!isReady || eld.hrLatitude === null) return null
  if (route) return { name: `guide ${route}`, route, action: startTripNavigation() }
  if (!activeWorkflow || estimate === null) return null
  const { id, config } = activeWorkflow
  return {
    name: `estimate ${id} ${config.version} ${estimate}`,
    route: null,
    action: calculateRouteForStep(activeWorkflow, estimate),
  }
}

interface Needs {
  /** True if a new plan has another destination than the current drive. */
  hasChanged: boolean
  /** The destination and the road restrictions of the drive that needs guidance, or null. */
  route: string | null
  /** The step of the next drive if its duration isn't known yet, or null. */
  estimate: number | null
}

const noNeeds: Needs = { hasChanged: false, route: null, estimate: null }

/** Cached, because this is called after every action. */
const getNeeds = remember((workflow: TripWorkflow): Needs => {
  const drive = isOnTrip(workflow) && findReadyDrive(workflow.progress)
  if (!drive) return noNeeds
  const isEstimated = drive.route && drive.route.routeError === null
  return {
    hasChanged: findChangedDrive(workflow) !== null,
    route: drive.hasBegun ? describeRoute(workflow, drive) : null,
    estimate: isEstimated ? null : workflow.progress!.readyDriveStepIndex,
  }
})

function describeRoute({ id, config }: TripWorkflow, { routeId, toWaypointId }: DriveStep) {
  const { latitude, longitude, city, state } = getPlannedStop(config, toWaypointId)
  const place = latitude === undefined ? [city, state] : [latitude, longitude]
  const properties = config.findRoute(routeId)?.routingProperties?.toMapBridge()
  return JSON.stringify([id, toWaypointId, place, properties])
}
