import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { SystemInfo } from 'app/core/SystemInfo'
import { watchStore } from 'app/core/store'
import { crashReporter } from 'app/platform/crashReporter'
import { secureStorage } from 'app/platform/secureStorage'
import type { AppInstall } from 'app/services/backend/types'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import type { AsyncAction } from 'app/types'
import { setFcmToken } from './push'
import { REGISTER_APP_INSTALL_FINISHED, REGISTER_APP_INSTALL_START, SET_APP_INSTALL } from './types'

const logger = getLogger('app.actions.app')

const storageKey = 'appInstall'

export function setAppInstall(appInstall: AppInstall | null) {
  crashReporter.setTag('app.install_id', appInstall?.installId ?? null)
  return { type: SET_APP_INSTALL, appInstall }
}

export const restoreAppInstall =
  (): AsyncAction =>
  async ({ db, dispatch }) => {
    const saved: Partial<AppInstall> | null = await db.dispatch(getAppState(storageKey))
    const installId = saved?.installId
    const savedSecret = saved?.installSecret
    // Earlier releases stored the secret next to the ID. Move it to the secure storage.
    if (installId && savedSecret) {
      return dispatch(saveAppInstall({ installId, installSecret: savedSecret }))
    }
    const installSecret = installId && (await readSecret())
    // A phone that was set up from a backup only has the ID, so it registers again.
    dispatch(setAppInstall(installSecret ? { installId, installSecret } : null))
  }

const readSecret = () =>
  secureStorage.getItem(storageKey).catch(error => {
    logger.warn(`failed to read the secret of the installation, error=${describeError(error)}`)
    return null
  })

const saveAppInstall =
  (appInstall: AppInstall): AsyncAction =>
  async ({ db, dispatch }) => {
    const { installId, installSecret } = appInstall
    try {
      await secureStorage.setItem(storageKey, installSecret)
    } catch (error) {
      // The secret can be used until the app ends. The next start registers again.
      logger.error(`failed to save the installation's secret, error=${describeError(error)}`)
    }
    await db.dispatch(setAppState(storageKey, { installId }))
    dispatch(setAppInstall(appInstall))
  }

/** Registers this installation with the backend, unless it is already registered. */
export const registerAppInstall =
  (): AsyncAction =>
  async ({ backend, dispatch, getState }) => {
    const { appInstall, isRegisteringAppInstall } = getState().app
    if (appInstall) return
    if (isRegisteringAppInstall) return dispatch(waitForAppInstallRegistrationToFinish())

    dispatch({ type: REGISTER_APP_INSTALL_START })
    try {
      logger.info('registering app install')
      const { appBundleId, deviceName } = SystemInfo
      const registered = await backend.createAppInstall(appBundleId, deviceName)
      logger.info(`registered appInstall=${registered.installId}`)
      await dispatch(saveAppInstall(registered))
    } finally {
      dispatch({ type: REGISTER_APP_INSTALL_FINISHED })
    }
  }

/**
 * Forgets an installation that the backend has lost or revoked. The app then registers again, and
 * sends its push token again.
 */
export const forgetAppInstall =
  (): AsyncAction =>
  async ({ db, dispatch }) => {
    await db.dispatch(setAppState('fcmToken', null))
    dispatch(setFcmToken(null))
    dispatch(setAppInstall(null))
  }

/** Returns the credentials of this installation, after registering it if necessary. */
export const ensureAppInstall =
  (): AsyncAction<AppInstall> =>
  async ({ dispatch, getState }) => {
    await dispatch(registerAppInstall())
    const { appInstall } = getState().app
    assert(appInstall, 'the installation is not registered')
    return appInstall
  }

const waitForAppInstallRegistrationToFinish =
  (): AsyncAction =>
  ({ store }) =>
    new Promise((resolve, reject) => {
      watchStore(
        store,
        ({ app }) => [app.isRegisteringAppInstall, app.appInstall] as const,
        ({ slice: [isRegistering, appInstall], stopWatching }) => {
          if (isRegistering) return
          stopWatching()
          if (appInstall) resolve()
          else reject(new Error('The app failed to register with the backend. Try again.'))
        },
      )
    })
