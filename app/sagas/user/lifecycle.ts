import * as device from 'app/actions/device'
import * as messaging from 'app/actions/messaging'
import * as profile from 'app/actions/profile'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import {
  delay,
  getServices,
  interrupt,
  join,
  put,
  putResolve,
  race,
  take,
  thread,
} from 'app/core/tasks'
import { sqlite } from 'app/platform/sqlite'
import { getDriverTasks } from '.'
import { recordFallbackOnDuty } from './eld/fallbackOnDuty'
import { releaseDriverTask } from './releaseDriver'
import { manualSyncTask } from './sync/manual'

const logger = getLogger('app.sagas.user.lifecycle')

/**
 * How long the first screen waits until the end of a drive is saved. If the phone's storage is full,
 * saving it is retried until there is room.
 */
const maxWaitMs = 2000

export function* lifecycleTask() {
  logger.debug('initializing devices')
  yield* putResolve(device.initialize())
  logger.debug('initializing profile')
  yield* putResolve(profile.initialize())
  // Otherwise, the first screen would show a drive that ended while the app was closed.
  yield* race({ end: recordFallbackOnDuty(), timeout: delay(maxWaitMs) })
  logger.debug('initializing chat')
  yield* putResolve(messaging.initialize())
  return followLogins
}

/**
 * Runs the driver's tasks. A logout waits until they have cleaned up, because they need the driver
 * for that.
 */
function* followLogins() {
  yield* thread(manualSyncTask)
  yield* thread(releaseDriverTask)
  while (true) {
    yield* waitForUser()
    logger.debug('detected user login, starting sagas')
    const tasks = yield* thread(runDriverTasks)
    void askToKeepFiles()

    yield* take(profile.logoutRoutine.TRIGGER)
    logger.debug('interrupting user sagas')
    yield* interrupt(tasks)
    logger.debug('waiting for user sagas to complete')
    yield* join(tasks)

    logger.debug('finished user sagas, completing logout')
    // Start waiting before the confirmation is sent, because the logout may end while it is being
    // dispatched.
    const logout = yield* thread(function* waitForLogout() {
      yield* take(profile.USER_DID_LOGOUT)
    })
    yield* put(profile.logoutRoutine.success())
    yield* join(logout)
  }
}

/**
 * Asks the browser to keep the app's files, because some logs may not have been uploaded yet.
 * Nothing depends on the answer.
 */
async function askToKeepFiles() {
  try {
    logger.debug(`the files are kept on a full disk=${await sqlite.askToKeepFiles()}`)
  } catch (error) {
    logger.debug(`cannot ask to keep the files, error=${describeError(error)}`)
  }
}

/** Returns the logged-in driver. If there is none, waits for the next login. */
function* waitForUser() {
  const { getState } = yield* getServices()
  logger.trace('waiting for a user login')
  if (!getState().user?.isLoggedIn) yield* take(profile.USER_DID_LOGIN)
  logger.trace('got a user login')
  return getState().user
}

function* runDriverTasks() {
  const { getState } = yield* getServices()
  for (const task of getDriverTasks(getState().user)) yield* thread(task)
}
