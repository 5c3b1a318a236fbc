import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { delay, rethrowInterrupt, thread } from 'app/core/tasks'
import { geofenceTask } from './geofence'
import { tripNavigationTask } from './tripNavigation'

const logger = getLogger('app.sagas.user.tripWorkflow')

const pauseMs = 60_000

/** Guides the driver along the trip, and detects at which of its stops the truck is. */
export function* tripWorkflowTask() {
  yield* thread(keepRunning, tripNavigationTask)
  yield* thread(keepRunning, geofenceTask)
}

/** Restarts a task after an error, because a failure here must not stop the logs. */
function* keepRunning(task: () => Generator<unknown, unknown>) {
  while (true) {
    try {
      yield* task()
    } catch (error) {
      rethrowInterrupt(error)
      logger.error(`${task.name} begins anew after an error: ${describeError(error)}`)
    }
    yield* delay(pauseMs)
  }
}
