import { ensureAppInstall, forgetAppInstall } from 'app/actions/app'
import { withBusyFlag } from 'app/actions/busy'
import { loadUser, setAccessToken } from 'app/actions/profile'
import { cancelSync, syncForLogin } from 'app/actions/sync'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import { User } from 'app/models/ModelRegistry'
import { findUserByRemoteId, saveUser } from 'app/services/localStorage/accounts'
import type { AsyncAction } from 'app/types'
import { SET_CURRENT_EMAIL } from './types'

export * from './types'

const logger = getLogger('app.actions.onboarding')

interface Credentials {
  email: string
  password: string
}

interface NewPassword extends Credentials {
  /** The code that was emailed to the driver. */
  pincode?: string | null
  /** Can be used instead of the pincode. */
  oldPassword?: string | null
}

/** Sets the email address that the other account screens suggest. */
export const setCurrentEmail = (email: string) => ({ type: SET_CURRENT_EMAIL, email })

/**
 * Authenticates the driver and downloads all their data to this phone. `force` takes the driver
 * away from another phone. The driver only counts as logged in after `markUserAsLoggedIn`. If the
 * driver cancels the download, this throws `SyncCanceled`.
 */
export const login =
  ({ email, password, force = false }: Credentials & { force?: boolean }): AsyncAction =>
  async ({ dispatch }) => {
    const authentication = authenticate({ email, password }, force)
    await dispatch(withBusyFlag('AUTHENTICATING CREDENTIALS', authentication))
    const download = syncForLogin({ overwrite: true })
    await dispatch(withBusyFlag('SYNCING DRIVER PROFILE', download, () => dispatch(cancelSync())))
  }

export const createAccount = ({ email, password }: Credentials) =>
  withBusyFlag('CREATING ACCOUNT', async ({ backend, dispatch }) => {
    await backend.createAccount(await dispatch(ensureAppInstall()), email, password)
    await dispatch(login({ email, password, force: true }))
  })

/** Asks the backend to email a pincode to this address. */
export const requestResetPassword = ({ email }: Pick<Credentials, 'email'>) =>
  withBusyFlag('PROCESSING REQUEST', async ({ backend, dispatch }) => {
    await backend.requestResetPassword(await dispatch(ensureAppInstall()), email)
  })

export const resetPassword = ({ email, pincode, password, oldPassword }: NewPassword) =>
  withBusyFlag('PROCESSING REQUEST', async ({ backend, dispatch }) => {
    const appInstall = await dispatch(ensureAppInstall())
    logger.debug(`resetting the password by the ${oldPassword ? 'old one' : 'pincode'}`)
    if (oldPassword) await backend.resetPassword(appInstall, email, null, password, oldPassword)
    else await backend.resetPassword(appInstall, email, pincode ?? null, password)
  })

/** Starts the app for a driver without an account, whose logs stay on the phone. */
export const startELogging = () =>
  withBusyFlag('PREPARING E-LOGGING', async ({ db, dispatch }) => {
    const user = await db.dispatch(
      async tx =>
        (await tx.dispatch(findUserByRemoteId(null))) ?? (await tx.dispatch(saveUser(new User()))),
    )
    await dispatch(loadUser(user))
  })

const authenticate =
  ({ email, password }: Credentials, force: boolean): AsyncAction =>
  async ({ backend, db, dispatch }) => {
    const logIn = async () => backend.login(await dispatch(ensureAppInstall()), email, password)
    const account = await logIn().catch(async error => {
      if (!BackendError.matchesCode(error, BackendError.InvalidClientCredentials)) throw error
      logger.warn('the back-end does not know this installation, registering it again')
      await dispatch(forgetAppInstall())
      return logIn()
    })
    const { version } = await backend.lockDriverToAppInstall(account.accessToken, force)
    const user = await db.dispatch(async tx => {
      const known = await tx.dispatch(findUserByRemoteId(account.id))
      const driver = known ?? new User({ remoteId: account.id, email: account.email })
      // If only the lock has changed in the backend, the driver's unsent changes are still valid.
      const isUpToDate = driver.isDirty && driver.version === version - 1
      return tx.dispatch(
        saveUser(
          driver.clone({
            version: isUpToDate ? version : driver.version,
            // Determined again at each login, from the logs that it downloads.
            minDailyLogSyncDate: null,
          }),
        ),
      )
    })
    await dispatch(loadUser(user))
    await dispatch(setAccessToken(account.accessToken))
  }
