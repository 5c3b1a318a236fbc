/*
 * Keeps the permission states in the store in line with what the platform reports. The first scan
 * finishes before the watchers are handed to the caller, so the store is filled by then. Later
 * triggers, such as a request, a browser change or a return to the app, all lead to the one loop
 * in `rescan`, so scans don't overlap.
 */
import { SET_APP_STATE } from 'app/actions/app'
import {
  REFRESH_PERMISSIONS,
  REQUEST_PERMISSION,
  refreshPermissions,
  updatePermissions,
} from 'app/actions/permissions'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { isOfType } from 'app/core/store'
import {
  actionChannel,
  buffers,
  call,
  eventChannel,
  put,
  take,
  takeEvery,
  thread,
} from 'app/core/tasks'
import { type Permission, PermissionStates, Permissions } from 'app/models/profile/PermissionTypes'
import { permissions } from 'app/platform/permissions'

const logger = getLogger('app.sagas.permissions')

const { NotSet, Granted, Rejected, Restricted } = PermissionStates

export function* permissionsTask() {
  yield* scan()
  return watchPermissions
}

function* watchPermissions() {
  yield* thread(rescan)
  yield* thread(followBrowser)
  yield* takeEvery(REQUEST_PERMISSION, function* request(action) {
    yield* call(requestPermission, action.permission)
    yield* put(refreshPermissions())
  })
}

/** Refreshes the permissions when the user changes them in the browser's own settings. */
function* followBrowser() {
  const changes = yield* eventChannel<void>(permissions.listen, buffers.sliding(1))
  while (true) {
    yield* take(changes)
    yield* put(refreshPermissions())
  }
}

/** Scans again when the app returns, because the driver may have changed the phone's settings. */
function* rescan() {
  // The buffer keeps just the latest trigger. If three arrive during a scan, one more scan
  // follows, and it starts late enough to see all three changes.
  const requests = yield* actionChannel(
    [
      REFRESH_PERMISSIONS,
      action => isOfType(action, SET_APP_STATE) && action.appState === 'active',
    ],
    buffers.sliding(1),
  )
  while (true) {
    yield* take(requests)
    yield* scan()
  }
}

function* scan() {
  logger.debug('scanning for permission changes')
  const { Location, PushNotifications, Storage } = Permissions
  yield* put(
    updatePermissions({
      [Location]: yield* call(readState, Location),
      [PushNotifications]: yield* call(readState, PushNotifications),
      [Storage]: yield* call(readState, Storage),
    }),
  )
}

async function readState(permission: Permission) {
  const states = { granted: Granted, denied: Rejected, restricted: Restricted }
  // A failed read gives undefined, which becomes `NotSet` below. Without the catch, one unreadable
  // permission would keep the other two from being updated.
  const answer = await permissions.read(permission).catch(error => {
    logger.debug(`could not read permission ${permission}, error=${describeError(error)}`)
  })
  const state = states[answer as keyof typeof states] ?? NotSet
  logger.debug(`permission ${permission}=${state}`)
  return state
}

/**
 * Logs a failure instead of throwing it, so that the caller still goes on to its refresh.
 */
async function requestPermission(permission: Permission) {
  try {
    await permissions.request(permission)
  } catch (error) {
    logger.warn(`could not ask for permission ${permission}, error=${describeError(error)}`)
  }
}
