/*
 * Keeps the host of the simulated modules in the `sim` channel, in the store and in the phone's
 * key-value storage. A restored host goes through the same setter as a new one, with `persist`
 * off, so that it isn't written back to where it was just read.
 */
import { getLogger } from 'app/core/logging'
import { keyValue } from 'app/platform/keyValue'
import type { AsyncAction, FunctionAction } from 'app/types'
import { SET_ELDSIM_HOST } from './types'

const logger = getLogger('app.actions.device')

const hostKey = 'eldSimHost'

/**
 * For developers: sets the host of the simulated modules, such as "192.168.1.5" or
 * "localhost:4711".
 */
export const setEldSimHost =
  (host: string, persist = true): FunctionAction<void> =>
  ({ devices, dispatch }) => {
    const channel = devices.getChannel('sim')
    if (channel) channel.wsHost = host
    dispatch({ type: SET_ELDSIM_HOST, host })
    if (persist)
      keyValue.setItem(hostKey, host).catch(error => logger.debug(`host not stored: ${error}`))
  }

export const restoreEldSimHost =
  (): AsyncAction =>
  async ({ devices, dispatch }) => {
    // Without a `sim` channel, `&&` skips the read and nothing is dispatched, so the store keeps
    // its current host.
    const host = devices.getChannel('sim') && (await keyValue.getItem(hostKey))
    if (host) dispatch(setEldSimHost(host, false))
  }

/** For developers: sends a command to the connected module. */
export const DEBUGsendCmd =
  (text: string): AsyncAction =>
  async ({ devices, getState }) => {
    const { connectedTo } = getState().device
    if (connectedTo) await devices.DEBUGsendCmd(connectedTo, text)
  }
