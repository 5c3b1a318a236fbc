import { getLogger } from 'app/core/logging'
import type { AsyncAction } from 'app/types'
import { keepModule, setAutoConnectFlag } from './autoConnect'
import { disconnect } from './connect'

const logger = getLogger('app.actions.device')

/** Only the driver connects modules now, on a screen that calls `finishManagementMode` as it goes. */
export const startManagementMode = () => setAutoConnectFlag('management', true)

/** Keeps the module that the driver leaves connected. From now on the phone connects it by itself. */
export const finishManagementMode =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { autoConnectFlags, connectingTo } = getState().device
    // After a loss of the link the phone has gone back to it already, and may just be at it.
    if (!autoConnectFlags.management) return
    try {
      if (connectingTo) {
        // Nobody is left to say which truck it is in, and without one it would record nothing.
        logger.warn('oops: connection still in progress when exiting mgmt mode')
        await dispatch(disconnect(connectingTo))
      }
      await dispatch(keepModule())
    } finally {
      // Left set, it would keep every saved module from being connected.
      dispatch(setAutoConnectFlag('management', false))
    }
  }
