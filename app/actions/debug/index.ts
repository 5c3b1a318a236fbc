import { createStackActions } from 'app/actions/ui/createStackActions'
import { keyValue } from 'app/platform/keyValue'
import type { StoredAppData } from 'app/reducers/debug'
import type { AsyncAction } from 'app/types'
import {
  SET_DESTROY_STORED_APP_DATA,
  SET_LAST_SENTRY_EVENT,
  TOGGLE_DEBUG_DISPLAY,
  TOGGLE_HIDE_MAP,
} from './types'

export * from './types'

export const { NavigationActions, push, pop: back } = createStackActions('debug')

/** Shows or hides the developer tools. */
export const toggleDisplay = () => ({ type: TOGGLE_DEBUG_DISPLAY })

/** Hides the navigation map on the dashboard, or shows it again. */
export const toggleHideNavigationMap = () => ({ type: TOGGLE_HIDE_MAP })

export const setLastSentryEvent = (event: object) => ({ type: SET_LAST_SENTRY_EVENT, event })

const resetKey = 'debug.resetStoredAppDataOnStartup'

export const setDestroyStoredAppDataOnStartup =
  (values: StoredAppData = {}): AsyncAction =>
  async ({ dispatch, getState }) => {
    dispatch({ type: SET_DESTROY_STORED_APP_DATA, values })
    const { destroyStoredAppDataOnStartup } = getState().debug
    await keyValue.setItem(resetKey, JSON.stringify(destroyStoredAppDataOnStartup))
  }

export async function getDestroySharedAppDataOnStartup(): Promise<StoredAppData> {
  try {
    return JSON.parse((await keyValue.getItem(resetKey)) || '{}')
  } catch {
    return {}
  }
}

/** Clears the request to reset the data once that is done, so the next start keeps the data. */
export const postStartupHook = () => setDestroyStoredAppDataOnStartup({ db: false, backend: false })
