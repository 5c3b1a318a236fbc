import { ADD_SYNC_RESOURCES, BEGIN_WAITING } from 'app/actions/sync'
import { uploadEventPhoto } from 'app/actions/tripWorkflow/uploadEventPhoto'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, delay, getServices, putResolve, race, rethrowInterrupt, take } from 'app/core/tasks'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import type { State } from 'app/types'
import { isAwaited } from './turns'

const { UPLOAD_RAW_DATA, UPLOAD_TRIP_WORKFLOW_EVENTS } = SyncResources

const logger = getLogger('app.sagas.user.sync.resources')

/** How long trip events that are needed right away wait for the next photo to arrive. */
const patienceMs = 30_000

/** What an exchange knows of the photos of a trip. */
export class PhotoWait {
  /** Their events go without them. */
  readonly givenUp = new Set<string>()
  /** The events are to follow in a later run. */
  isPutOff = false
  /** When events that are needed right away stop waiting for the next photo, in milliseconds. */
  end?: number
}

/**
 * Sends a photo, or gives it up. Gives false when its event has to wait: where nobody needs that, the photo
 * goes up beside whatever else is exchanged, and on a weak line takes minutes.
 */
export function* sendPhoto(
  workflow: TripWorkflow,
  path: string,
  wait: PhotoWait,
  isNeeded: boolean,
) {
  const { getState } = yield* getServices()
  const isUrgent = () => isNeeded || (!workflow.isDefault && isNextTripWaiting(getState()))
  let isSent: boolean | undefined
  // Nobody needs any to get to the dashboard.
  if (getState().user!.isLoggedIn) {
    if (isUrgent()) {
      isSent = yield* call(sendInTime, workflow, path, wait)
      // The driver may have cancelled the start meanwhile, and the photo has time again.
      if (isSent === undefined && isUrgent()) isSent = false
    } else {
      isSent = yield* call(sendAtLeisure, workflow, path)
    }
  }
  if (isSent) wait.end = undefined
  if (isSent === false) wait.givenUp.add(path)
  if (isSent === undefined) wait.isPutOff = true
  return isSent !== undefined
}

const isNextTripWaiting = ({ sync }: State) =>
  sync.waiters.some(
    ({ resources, signal }) => resources.includes(UPLOAD_TRIP_WORKFLOW_EVENTS) && !signal?.aborted,
  )

/** Gives nothing when it takes too long. */
function* sendInTime(workflow: TripWorkflow, path: string, wait: PhotoWait) {
  wait.end ??= Date.now() + patienceMs
  // The phone's clock may have been changed since.
  const restMs = Math.min(wait.end - Date.now(), patienceMs)
  if (restMs <= 0) return undefined
  return (yield* race({ isSent: call(insist, workflow, path), isLate: delay(restMs) })).isSent
}

function* insist(workflow: TripWorkflow, path: string) {
  // Ever more rarely, as each time may cost the driver money.
  for (let restMs = 3000; ; restMs *= 2) {
    try {
      return yield* putResolve(uploadEventPhoto(workflow, path))
    } catch (error) {
      rethrowInterrupt(error)
      logger.info(`sending the photo=${path} again, error=${describeError(error)}`)
      yield* delay(restMs)
    }
  }
}

/** Gives nothing when something else is to be exchanged. */
function* sendAtLeisure(workflow: TripWorkflow, path: string) {
  const upload = putResolve(uploadEventPhoto(workflow, path))
  return (yield* race({ isSent: upload, isPutOff: call(waitForOthers) })).isSent
}

/** Until something else is to be exchanged. At a log-out nothing is, since no other run would follow. */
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
