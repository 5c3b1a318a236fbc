/*
 * Starts and stops the navigation as the carrier's settings and the permissions change, and hands
 * its events to handleNews. Two queues feed one loop: store actions that may change the
 * conditions, and events of the navigation. A pass first compares the state with what is running,
 * then waits for the next entry of either queue. The run object carries flags between the passes,
 * the start and the download handlers, and is created anew for each run of the task.
 */
import { pauseDownload, setDownloadStatus, setMappingStatus } from 'app/actions/mapping'
import { START_DOWNLOAD } from 'app/actions/mapping/types'
import { PERMISSIONS_CHANGED } from 'app/actions/permissions/types'
import { SET_CARRIER } from 'app/actions/profile/types'
import { listen } from 'app/core/Emitter'
import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import {
  actionChannel,
  buffers,
  call,
  detach,
  eventChannel,
  getServices,
  interrupt,
  join,
  put,
  putResolve,
  race,
  rethrowInterrupt,
  shield,
  type TaskHandle,
  take,
  thread,
} from 'app/core/tasks'
import { PermissionStates, Permissions } from 'app/models/profile/PermissionTypes'
import type { State } from 'app/types'
import { handleNews, type News, type Run } from './handleNews'
import { hasInstalledMaps } from './mapData'
import { pollNavigationInfo } from './pollNavigationInfo'
import { stopMappingOnLogout } from './stopMappingOnLogout'

const logger = getLogger('app.sagas.user.mapping')

/** Runs the navigation while the carrier offers it, and passes its news to the store. */
export function* mappingTask() {
  const { getState, mapping, notifications } = yield* getServices()
  // One slot is enough, because the loop reads the state afresh and doesn't look at the action
  // itself.
  const changes = yield* actionChannel(
    [PERMISSIONS_CHANGED, SET_CARRIER, START_DOWNLOAD],
    buffers.sliding(1),
  )
  // The buffer grows, so that events arriving during a slow start or stop can wait their turn.
  const news = yield* eventChannel<News>(emit => {
    const ends = [
      listen(mapping, 'routeStatus', route => emit({ route })),
      listen(mapping, 'navigationStatus', navigation => emit({ navigation })),
      listen(mapping, 'mapDataStatus', mapData => emit({ mapData })),
      listen(mapping, 'uiStatus', ui => emit({ ui })),
    ]
    return () => ends.forEach(end => void end())
  }, buffers.expanding())
  yield* attempt(() => mapping.sdk.setNotificationChannelId(notifications.channelId))
  // This thread is detached because it has to outlive the task: its work begins with the logout.
  yield* detach(yield* thread(stopMappingOnLogout))

  const run: Run = {
    hasStartFailed: false,
    isReloadPending: false,
    isDownloading: false,
    hasResetMaps: false,
  }
  let isPermitted = hasPermissions(getState())
  let poller: TaskHandle | null = null
  if (!isPermitted) yield* putResolve(setMappingStatus(false, { message: 'permissions' }))
  try {
    while (true) {
      // Here isPermitted still holds the value of the previous pass, so this runs when the
      // permissions go from missing to granted, and clears the 'permissions' message.
      if (!isPermitted && hasPermissions(getState())) {
        logger.debug('permissions changed')
        yield* attempt(() => putResolve(setMappingStatus(mapping.isReady, null)))
      }
      isPermitted = hasPermissions(getState())
      const isWanted = isEnabled(getState())
      // Without hasStartFailed, every event or action would try a failed start again.
      if (isWanted && isPermitted && !mapping.isReady && !run.hasStartFailed) {
        yield* start(run)
      } else if (!isWanted && mapping.isReady) {
        // Interrupt the poller before the stop, but wait for its end before clearing the variable.
        // Otherwise a later pass could start a second poller beside the first.
        if (poller) yield* interrupt(poller)
        yield* putResolve(setMappingStatus(false, null))
        yield* attempt(() => mapping.stop())
        if (poller) yield* join(poller)
        poller = null
      }
      // After a failed logout, the navigation may still be running.
      if (mapping.isReady) poller ??= yield* thread(pollNavigationInfo)
      const { item } = yield* race({ change: take(changes), item: take(news) })
      if (item) yield* attempt(() => handleNews(item, run))
    }
  } finally {
    // The task is ending here, possibly by an interrupt, so the pause needs the shield to finish.
    if (mapping.isReady && run.isDownloading)
      yield* shield(() => attempt(() => putResolve(pauseDownload())))
  }
}

/** Logs errors instead of throwing them, so that a failing navigation doesn't affect the logs. */
function* attempt(action: () => Generator<unknown, unknown> | Promise<unknown>) {
  try {
    yield* call(action as () => Promise<unknown>)
  } catch (error) {
    // An interrupt arrives as an error, too. If it were swallowed, the loop would go on after the
    // task was told to end.
    rethrowInterrupt(error)
    logger.error(`the navigation has failed: ${describeError(error)}`)
  }
}

function* start(run: Run) {
  const { mapping } = yield* getServices()
  try {
    yield* call(() => mapping.start())
    // Without maps, the navigation has started but the store isn't told that it is ready. That
    // follows once maps are there.
    if (yield* hasInstalledMaps()) yield* putResolve(setMappingStatus(true, null))
    else yield* put(setDownloadStatus({ isMapDownloadNeeded: true }))
  } catch (error) {
    rethrowInterrupt(error)
    run.hasStartFailed = true
    yield* putResolve(setMappingStatus(false, toError(error)))
  }
}

const isEnabled = ({ carrier }: State) =>
  Boolean(carrier && (carrier.isTripWorkflowEnabled || carrier.isNavigationEnabled))

const hasPermissions = ({ permissions }: State) =>
  [Permissions.Location, Permissions.Storage].every(
    name => permissions[name] === PermissionStates.Granted,
  )
