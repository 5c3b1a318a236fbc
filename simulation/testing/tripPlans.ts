import type { TripWorkflowConfig } from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import {
  TripWorkflowRoute,
  TripWorkflowRoutePlan,
} from 'app/models/tripWorkflow/TripWorkflowConfig'
import { TripWorkflowWaypoint } from 'app/models/tripWorkflow/TripWorkflowWaypoint'
import { TripWorkflowEventTypes } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { ConfigAccepted } from 'app/models/tripWorkflow/tripWorkflowEventProperties'
import { testTripWorkflowConfigs } from '../testForms'

const { Config1 } = testTripWorkflowConfigs
const [route1, route2] = Config1.routePlan!.routes

/** Returns a new version of `Config1`. */
export const revisePlan = (changes: Parameters<TripWorkflowConfig['clone']>[0]) =>
  Config1.clone({ version: 2, ...changes })

const drive = (...routes: TripWorkflowRoute[]) => new TripWorkflowRoutePlan({ routes })

export const withFuelStop = revisePlan({
  routePlan: drive(route1, new TripWorkflowRoute({ id: 'route-3', toWaypointId: 'wp-3' }), route2),
  waypoints: [...Config1.waypoints, new TripWorkflowWaypoint({ id: 'wp-3', marker: 'fuel' })],
})
/** After the last stop, the trip leads back to the first one, and to the last one again. */
export const withReturn = revisePlan({
  routePlan: drive(route1, route2, route1.clone({ id: 'back' }), route2.clone({ id: 'again' })),
})
export const withSwappedRoutes = revisePlan({ routePlan: drive(route2, route1) })
/** Has another task at the first stop. */
export const withTaskAtPickup = revisePlan({
  tasks: [...Config1.tasks, Config1.findTask('task-4')!.clone({ id: 'task-8' })],
})
/** Has another task before the trip. */
export const withTaskBefore = revisePlan({
  tasks: [...Config1.tasks, Config1.findTask('task-2')!.clone({ id: 'task-8' })],
})
export const withTaskAfter = (taskId: string, afterTaskId: string) =>
  revisePlan({
    tasks: Config1.tasks.map(task =>
      task.id === taskId ? task.clone({ afterTaskIds: [afterTaskId] }) : task,
    ),
  })

/** Returns the values of an event that accepts the plan. */
export const accept = (config: TripWorkflowConfig) => ({
  type: TripWorkflowEventTypes.CONFIG_ACCEPTED,
  configVersion: config.version,
  properties: Model.serialize(new ConfigAccepted({ sourceVersion: 1, config })),
})
