import { getLogger } from 'app/core/logging'
import type { AsyncAction } from 'app/types'
import { keepModule, setAutoConnectFlag } from './autoConnect'
import { disconnect } from './connect'

const logger = getLogger('app.actions.device')

/**
 * Stops connecting modules automatically while the driver does it on a screen. That screen calls
 * `finishManagementMode` when it closes.
 */
export const startManagementMode = () => setAutoConnectFlag('management', true)

/** Keeps the module that the driver leaves connected, and connects modules automatically again. */
export const finishManagementMode =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { autoConnectFlags, connectingTo } = getState().device
    // If the connection was lost, the phone already connects automatically again, and may be doing
    // so right now.
    if (!autoConnectFlags.management) return
    try {
      if (connectingTo) {
        // The driver can no longer say which truck the module is in. Without a truck, nothing would
        // be recorded.
        logger.warn('oops: connection still in progress when exiting mgmt mode')
        await dispatch(disconnect(connectingTo))
      }
      await dispatch(keepModule())
    } finally {
      // While this flag is set, no saved module is connected automatically.
      dispatch(setAutoConnectFlag('management', false))
    }
  }
