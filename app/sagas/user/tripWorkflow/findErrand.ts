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

/** What the trip needs of the navigation now. It has failed if it is still needed afterwards. */
export interface Errand {
  /**
   * What failed under this name rests for a while before it is tried again; another name, such as that of a
   * new way, is tried at once.
   */
  name: string
  /** The way that the driver is guided along afterwards. */
  way: string | null
  action: AsyncAction<unknown>
}

/** `guidedWay` is that of the guidance which the trip has started. */
export function findErrand(state: State, guidedWay: string | null): Errand | null {
  const { carrier, device, eld, mapping, vehicle } = state
  // Without trips the driver chooses where to go.
  const activeWorkflow = carrier?.isTripWorkflowEnabled ? state.tripWorkflow.activeWorkflow : null
  const { hasChanged, way, estimate } = activeWorkflow ? getNeeds(activeWorkflow) : noNeeds
  if (hasChanged && device.connectedTo && vehicle?.remoteId)
    return { name: 'continue', way: guidedWay, action: continueDriving() }

  if (mapping.isNavigating) {
    // Whoever has arrived on a trip ends the drive, and that the guidance.
    const isOver = guidedWay ? guidedWay !== way : activeWorkflow || hasArrived(mapping)
    return isOver ? { name: 'stop', way: guidedWay, action: stopNavigation() } : null
  }
  const isReady = mapping.isReady && mapping.isReadyToAddStops && !mapping.isCalculating
  if (!isReady || eld.hrLatitude === null) return null
  if (way) return { name: `guide ${way}`, way, action: startTripNavigation() }
  if (!activeWorkflow || estimate === null) return null
  const { id, config } = activeWorkflow
  return {
    name: `estimate ${id} ${config.version} ${estimate}`,
    way: null,
    action: calculateRouteForStep(activeWorkflow, estimate),
  }
}

interface Needs {
  /** A new plan leads the driver elsewhere than the begun drive did. */
  hasChanged: boolean
  /** To where the driver is to be guided, and on what roads. */
  way: string | null
  /** The step of the next drive while nobody knows how long that takes. */
  estimate: number | null
}

const noNeeds: Needs = { hasChanged: false, way: null, estimate: null }

/** Asked after every action, so that it has to be quick. */
const getNeeds = remember((workflow: TripWorkflow): Needs => {
  const drive = isOnTrip(workflow) && findReadyDrive(workflow.progress)
  if (!drive) return noNeeds
  const isEstimated = drive.route && drive.route.routeError === null
  return {
    hasChanged: findChangedDrive(workflow) !== null,
    way: drive.hasBegun ? describeWay(workflow, drive) : null,
    estimate: isEstimated ? null : workflow.progress!.readyDriveStepIndex,
  }
})

function describeWay({ id, config }: TripWorkflow, { routeId, toWaypointId }: DriveStep) {
  const { latitude, longitude, city, state } = getPlannedStop(config, toWaypointId)
  const place = latitude === undefined ? [city, state] : [latitude, longitude]
  const properties = config.findRoute(routeId)?.routingProperties?.toMapBridge()
  return JSON.stringify([id, toWaypointId, place, properties])
}
