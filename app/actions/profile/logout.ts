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

/** Ends the driver's tasks; answered once all of them have cleaned up. */
export const logoutRoutine = createRoutine<[user: User]>('profile/USER_LOGOUT_ROUTINE')

/** Sends what the back-end lacks, and lets another phone log the driver in. */
export const releaseDriverRoutine = createRoutine('profile/RELEASE_DRIVER_ROUTINE')

interface LogoutOptions {
  _continuingAfterFailure?: boolean
  /** Whether the driver may cancel it. It then fails with `SyncCancelled`. */
  canCancel?: boolean
  /** Whether another phone has the driver. Then the log is its own, and nobody has logged out there. */
  isElsewhere?: boolean
}

const runningLogouts = new WeakMap<Services['store'], Promise<void>>()

/** Stores in which a log-out has ended the driver's tasks but is not complete. */
const withoutTasks = new WeakSet<Services['store']>()

/** The driver and the back-end may want it at the same time; the second one joins the first. */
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
    // Without the back-end they go on up to here: nothing can fail any more.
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

/** On a full phone it fails. The driver is still logged in then, and has to be recorded. */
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

/** Logs out without the back-end: what wasn't uploaded stays here, and so does the lock there. */
export const continueLogoutAfterFailure = () =>
  markUserAsLoggedOut({ _continuingAfterFailure: true })

/** The driver stays logged in; the tasks start again if they had ended. */
export const resumeAfterFailedLogout =
  (): AsyncAction =>
  async ({ dispatch, getState, store }) => {
    const { user } = getState()
    // Tasks that go on keep the module, and a log-out would tell everybody that it is disconnected.
    if (!withoutTasks.delete(store)) return
    // Nobody knows what has reached the back-end: it may have released the driver.
    dispatch(needsSync())
    dispatch({ type: USER_DID_LOGOUT, user })
    dispatch({ type: USER_DID_LOGIN, user })
  }

const endTasks =
  (): AsyncAction =>
  async ({ dispatch, getState, store }) => {
    const { user } = getState()
    // Nobody would answer when they have ended.
    if (!user?.isLoggedIn || withoutTasks.has(store)) return
    await dispatch(logoutRoutine(user))
    withoutTasks.add(store)
  }
