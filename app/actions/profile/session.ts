import { markUserLogin, maybeMigrateDailyLogs, maybeRotateDailyLog } from 'app/actions/dailyLog'
import { needsSync } from 'app/actions/sync'
import { updateHOS } from 'app/actions/violations'
import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { User } from 'app/models/ModelRegistry'
import { findUserByRemoteId } from 'app/services/localStorage/accounts'
import { getAppState, hasAppState, setAppState } from 'app/services/localStorage/appState'
import { getModel } from 'app/services/localStorage/records'
import type { AsyncAction } from 'app/types'
import { readAccessToken, readCredentials } from './credentials'
import { loadUser } from './loadUser'
import { repairAccounts } from './repairAccounts'
import { setUser } from './storeActions'
import { USER_DID_LOGIN } from './types'
import { changeUser, updateMinDailyLogSyncDate } from './updateProfile'

const logger = getLogger('app.actions.profile')

/** Restores the driver who was logged in when the app ended. */
export const initialize =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    await dispatch(repairAccounts()).catch(goOnWithStored)
    const saved = await dispatch(findLastDriver())
    if (!saved) {
      logger.debug('no previous user found')
      return
    }
    // Without the token, the driver still has the logs, and is asked to log in again once the phone
    // is online.
    const accessToken = saved.isELogging ? null : await readAccessToken(saved)
    await dispatch(loadUser(saved.clone({ accessToken })))
    await dispatch(bringLogsUpToDate()).catch(goOnWithStored)
    dispatch(setUser(getState().user!.clone({ isLoggedIn: true })))
    dispatch(needsSync())
  }

/**
 * Continues with the data as stored if the phone's storage is full, or if damaged logs are invalid.
 * The driver's tasks try again.
 */
function goOnWithStored(error: unknown) {
  logger.error(`failed to bring stored data up to date, error=${describeError(error)}`)
}

const findLastDriver =
  (): AsyncAction<User | null> =>
  async ({ db }) => {
    const id = await db.dispatch(getAppState('currentUser'))
    const saved = id && (await db.dispatch(getModel(User, id)))
    if (saved || !(await db.dispatch(hasAppState('currentUser')))) return saved || null
    // The database has lost who the driver was, but the credentials are stored elsewhere.
    const credentials = await readCredentials().catch(() => null)
    return credentials && db.dispatch(findUserByRemoteId(credentials.username))
  }

/** Completes the login of the loaded driver, whose tasks then start. */
export const markUserAsLoggedIn =
  (): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const { carrier, user } = getState()
    assert(user && carrier, 'cannot login without a user and carrier')
    await db.dispatch(setAppState('currentUser', user.id))
    await dispatch(bringLogsUpToDate())
    await dispatch(markUserLogin())
    await dispatch(updateMinDailyLogSyncDate())
    await dispatch(changeUser(() => ({ isOnboardedLocally: true, isLoggedIn: true })))
    dispatch({ type: USER_DID_LOGIN, user: getState().user })
    logger.info(`user=${user.id} is now logged in`)
  }

const bringLogsUpToDate =
  (): AsyncAction =>
  async ({ dispatch }) => {
    await dispatch(maybeMigrateDailyLogs())
    await dispatch(maybeRotateDailyLog())
    await dispatch(updateHOS())
  }
