import { withBusyFlag } from 'app/actions/busy'
import { markUserLogout } from 'app/actions/dailyLog'
import { cancelSync, needsSync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { createRoutine } from 'app/core/store'
import type { User } from 'app/models/ModelRegistry'
import { setAppState } from 'app/services/localStorage/appState'
import type { AsyncAction, Services } from 'app/types'
import { deleteAccessToken } from './credentials'
import { setUser } from './storeActions'
import { USER_DID_LOGIN, USER_DID_LOGOUT, USER_WILL_LOGOUT } from './types'

const logger = getLogger('app.actions.profile')

/** Ends the driver's tasks. Resolves once all of them have cleaned up. */
export const logoutRoutine = createRoutine<[user: User]>('profile/USER_LOGOUT_ROUTINE')

/** Uploads what the backend doesn't have yet, and lets another phone log the driver in. */
export const releaseDriverRoutine = createRoutine('profile/RELEASE_DRIVER_ROUTINE')

interface LogoutOptions {
  _continuingAfterFailure?: boolean
  /** True if the driver may cancel the logout, which then throws `SyncCanceled`. */
  canCancel?: boolean
  /**
   * True if the driver is now logged in on another phone. That phone keeps the log from now on, so
   * this one doesn't record a logout.
   */
  isElsewhere?: boolean
}

const runningLogouts = new WeakMap<Services['store'], Promise<void>>()

/** Stores in which a logout has ended the driver's tasks but isn't complete. */
const withoutTasks = new WeakSet<Services['store']>()

/**
 * Logs the driver out. If the driver and the backend request this at the same time, the second
 * request joins the first.
 */
export const markUserAsLoggedOut =
  (options: LogoutOptions = {}): AsyncAction =>
  async ({ dispatch, store }) => {
    const logout =
      runningLogouts.get(store) ??
      dispatch(logOut(options)).finally(() => runningLogouts.delete(store))
    runningLogouts.set(store, logout)
    await logout
  }

const logOut = ({
  _continuingAfterFailure: isForced = false,
  canCancel,
  isElsewhere,
}: LogoutOptions) =>
  withBusyFlag('LOGGING OUT', async ({ dispatch, getState, store }) => {
    const { user } = getState()
    assert(user, 'there is no driver')
    logger.info(`starting user logout, force=${isForced}`)
    dispatch({ type: USER_WILL_LOGOUT, user })
    if (!isForced) {
      if (!isElsewhere) await dispatch(markUserLogout())
      await dispatch(endTasks())
      if (!user.isELogging) await dispatch(releaseDriver(canCancel))
    }

    await dispatch(forgetDriver())
    // A logout without the backend ends the tasks only now, when nothing can fail anymore.
    await dispatch(endTasks())
    await deleteAccessToken()
    logger.info(`user=${user.id} is now logged out`)
    withoutTasks.delete(store)
    const loggedOut = getState().user!.clone({ isLoggedIn: false, accessToken: null })
    dispatch(setUser(loggedOut))
    dispatch({ type: USER_DID_LOGOUT, user: loggedOut })
  })

const releaseDriver =
  (canCancel?: boolean): AsyncAction =>
  async ({ dispatch }) => {
    const cancelAction = canCancel ? () => dispatch(cancelSync()) : undefined
    await dispatch(withBusyFlag('SYNCING DRIVER PROFILE', releaseDriverRoutine(), cancelAction))
  }

/**
 * Forgets who is logged in. Fails if the phone's storage is full. The driver is then still logged
 * in, and the app has to continue recording.
 */
const forgetDriver =
  (): AsyncAction =>
  async ({ db, dispatch }) => {
    try {
      await db.dispatch(setAppState('currentUser', null))
    } catch (error) {
      await dispatch(resumeAfterFailedLogout())
      throw error
    }
  }

/**
 * Logs out without the backend. Unsent data stays on this phone, and the backend keeps the driver
 * locked to it.
 */
export const continueLogoutAfterFailure = () =>
  markUserAsLoggedOut({ _continuingAfterFailure: true })

/** Keeps the driver logged in after a failed logout, and restarts the tasks if they have ended. */
export const resumeAfterFailedLogout =
  (): AsyncAction =>
  async ({ dispatch, getState, store }) => {
    const { user } = getState()
    // Tasks that are still running keep the module connected, but the actions below would report it
    // as disconnected.
    if (!withoutTasks.delete(store)) return
    // The app can't know what has reached the backend, which may already have released the driver.
    dispatch(needsSync())
    dispatch({ type: USER_DID_LOGOUT, user })
    dispatch({ type: USER_DID_LOGIN, user })
  }

const endTasks =
  (): AsyncAction =>
  async ({ dispatch, getState, store }) => {
    const { user } = getState()
    // If the tasks have already ended, none of them would respond.
    if (!user?.isLoggedIn || withoutTasks.has(store)) return
    await dispatch(logoutRoutine(user))
    withoutTasks.add(store)
  }
