import { ensureAppInstall } from 'app/actions/app'
import { withBusyFlag } from 'app/actions/busy'
import { forceSync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import type { User } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { secureStorage } from 'app/platform/secureStorage'
import type { AsyncAction } from 'app/types'
import { setUser } from './storeActions'

const logger = getLogger('app.actions.profile')

const storageKey = 'driver'

interface SavedCredentials {
  /** The driver's ID in the backend. */
  username: string
  /** The access token. */
  password: string
}

export const setAccessToken =
  (accessToken: string): AsyncAction =>
  async ({ dispatch, getState }) => {
    const username = getState().user?.remoteId
    assert(username, 'the driver has no back-end account')
    const credentials: SavedCredentials = { username, password: accessToken }
    await attempt('save', secureStorage.setItem(storageKey, JSON.stringify(credentials)))
    dispatch(setUser(getState().user!.clone({ accessToken })))
  }

/** Returns the stored access token, or null if it isn't this driver's. */
export async function readAccessToken({ remoteId }: User) {
  try {
    const credentials = await readCredentials()
    return credentials?.username === remoteId ? credentials.password : null
  } catch (error) {
    logger.warn(
      `failed to retrieve access token for user=${remoteId}, error=${describeError(error)}`,
    )
    return null
  }
}

/** Returns the credentials of the logged-in driver. */
export async function readCredentials(): Promise<SavedCredentials | null> {
  return JSON.parse((await secureStorage.getItem(storageKey)) ?? 'null')
}

export const deleteAccessToken = () => attempt('delete', secureStorage.removeItem(storageKey))

/** Only logs a failure of the secure storage, so that the driver can still log in and out. */
const attempt = (purpose: string, change: Promise<void>) =>
  change.catch(error => {
    logger.error(`failed to ${purpose} the access token, error=${describeError(error)}`)
  })

export const changePassword = ({
  oldPassword,
  password,
}: {
  oldPassword: string
  password: string
}) =>
  withBusyFlag('SAVING PASSWORD', async ({ backend, dispatch, getState }) => {
    const email = getEmail(getState())
    try {
      await backend.changePassword({ username: email, password: oldPassword }, password)
    } catch (error) {
      if (!BackendError.matchesCode(error, BackendError.InvalidClientCredentials)) throw error
      // The old password is also wrong if an earlier change has worked, but its response was lost.
      return dispatch(renewAccessToken(email, password)).catch(() => {
        throw error
      })
    }
    try {
      await dispatch(renewAccessToken(email, password))
    } catch (error) {
      // If this showed an error, the driver would try again with the old password.
      if (!BackendError.matchesCode(error, BackendError.ConnectionFailed)) throw error
      logger.warn(`keeping the old access token, error=${describeError(error)}`)
    }
  })

export const changeEmail =
  ({ newEmail, password }: { newEmail: string; password: string }): AsyncAction =>
  async ({ backend, dispatch, getState }) => {
    const email = getEmail(getState())
    await backend.changeEmail({ username: email, password }, newEmail)
    await dispatch(renewAccessToken(newEmail, password))
    await dispatch(forceSync([SyncResources.DOWNLOAD_DRIVER_PROFILE]))
  }

const renewAccessToken =
  (email: string, password: string): AsyncAction =>
  async ({ backend, dispatch, getState }) => {
    const appInstall = await dispatch(ensureAppInstall())
    const { id, accessToken } = await backend.login(appInstall, email, password)
    assert(id === getState().user?.remoteId, 'expected to sync the same user id')
    await dispatch(setAccessToken(accessToken))
  }

function getEmail({ user }: { user: User | null }) {
  assert(user?.email, 'the driver has no back-end account')
  return user.email
}
