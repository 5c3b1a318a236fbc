import { ADD_SYNC_RESOURCES, BEGIN_WAITING } from 'app/actions/sync'
import { uploadEventPhoto } from 'app/actions/tripWorkflow/uploadEventPhoto'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { delay, getServices, putResolve, race, rethrowInterrupt, take } from 'app/core/tasks'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import type { State } from 'app/types'
import { isAwaited } from './turns'

const { UPLOAD_RAW_DATA, UPLOAD_TRIP_WORKFLOW_EVENTS } = SyncResources

const logger = getLogger('app.sagas.user.sync.resources')

/** How long trip events that are needed right away wait for the next photo to arrive. */
const maxWaitMs = 90_000
/** The pause before the last retry of an upload whose event is needed right away. */
const maxRetryDelayMs = 12_000

/** The state of a trip's photos during a sync. */
export class PhotoWait {
  /** Photos that were given up. Their events are sent without them. */
  readonly givenUp = new Set<string>()
  /** True if a photo was postponed. Its event has to wait for a later run, too. */
  isPostponed = false
  /** When events that are needed right away stop waiting for the next photo, in milliseconds. */
  end?: number
}

/**
 * Uploads a photo, or decides that its event is sent without it. Returns false if the photo is
 * postponed. On a slow connection, a photo takes minutes. So it is postponed if other resources are
 * waiting, unless its event is needed right away.
 */
export function* sendPhoto(
  workflow: TripWorkflow,
  path: string,
  wait: PhotoWait,
  isNeeded: boolean,
) {
  const { getState } = yield* getServices()
  const isUrgent = () => isNeeded || (!workflow.isDefault && isNextTripWaiting(getState()))
  let outcome: 'sent' | 'givenUp' | 'postponed' = 'postponed'
  // The driver doesn't need photos to get to the dashboard.
  if (getState().user!.isLoggedIn) {
    if (isUrgent()) {
      outcome = yield* sendInTime(workflow, path, wait)
      // If the driver has canceled the start in the meantime, the photo has time again.
      if (outcome === 'postponed' && isUrgent()) outcome = 'givenUp'
    } else {
      outcome = yield* sendAtLeisure(workflow, path)
    }
  }
  if (outcome === 'sent') wait.end = undefined
  if (outcome === 'givenUp') wait.givenUp.add(path)
  if (outcome === 'postponed') wait.isPostponed = true
  return outcome !== 'postponed'
}

const isNextTripWaiting = ({ sync }: State) =>
  sync.waiters.some(
    ({ resources, signal }) => resources.includes(UPLOAD_TRIP_WORKFLOW_EVENTS) && !signal?.aborted,
  )

/** Postpones the photo if it takes too long. */
function* sendInTime(workflow: TripWorkflow, path: string, wait: PhotoWait) {
  wait.end ??= Date.now() + maxWaitMs
  // The phone's clock may have been changed since.
  const remainingMs = Math.min(wait.end - Date.now(), maxWaitMs)
  if (remainingMs <= 0) return 'postponed'
  const upload = insist(workflow, path, wait)
  return (yield* race({ outcome: upload, isLate: delay(remainingMs) })).outcome ?? 'postponed'
}

function* insist(workflow: TripWorkflow, path: string, wait: PhotoWait) {
  // Back off, because each try may cost the driver money.
  for (let retryDelayMs = 3000; ; retryDelayMs *= 2) {
    try {
      return yield* putResolve(uploadEventPhoto(workflow, path))
    } catch (error) {
      rethrowInterrupt(error)
      if (retryDelayMs > maxRetryDelayMs) {
        // The phone is probably offline, so the other photos would fail, too.
        wait.end = 0
        return 'postponed'
      }
      logger.info(`sending the photo=${path} again, error=${describeError(error)}`)
      yield* delay(retryDelayMs)
    }
  }
}

/** Postpones the photo if another resource is waiting to sync. */
function* sendAtLeisure(workflow: TripWorkflow, path: string) {
  const upload = putResolve(uploadEventPhoto(workflow, path))
  return (yield* race({ outcome: upload, isPostponed: waitForOthers() })).outcome ?? 'postponed'
}

/**
 * Waits until another resource needs to sync. During a logout, that never happens, because no other
 * run would follow.
 */
function* waitForOthers() {
  const { getState } = yield* getServices()
  while (!isAnythingElseWaiting(getState())) yield* take([ADD_SYNC_RESOURCES, BEGIN_WAITING])
}

function isAnythingElseWaiting(state: State) {
  const { isAutomatic, lazyResources, resources } = state.sync
  // While a module is connected, its records are always waiting.
  const isOther = (name: string) => name !== UPLOAD_TRIP_WORKFLOW_EVENTS && name !== UPLOAD_RAW_DATA
  return (
    isAutomatic &&
    (isAwaited(state, UPLOAD_TRIP_WORKFLOW_EVENTS) ||
      [...resources, ...lazyResources].some(isOther))
  )
}
