import type { FunctionAction } from 'app/types'
import { BEGIN_SYNC, SET_IS_STREAMING, SYNC_COMPLETE } from './types'

export const beginStreaming =
  (): FunctionAction<void> =>
  ({ devices, dispatch, getState }) => {
    const { connectedTo, isStreaming } = getState().device
    if (connectedTo) devices.beginStream(connectedTo)
    if (connectedTo || isStreaming)
      dispatch({ type: SET_IS_STREAMING, value: connectedTo !== null })
  }

export const endStreaming =
  (): FunctionAction<void> =>
  ({ devices, dispatch, getState }) => {
    const { connectedTo, isStreaming } = getState().device
    if (connectedTo) devices.endStream(connectedTo)
    if (isStreaming) dispatch({ type: SET_IS_STREAMING, value: false })
  }

/** Asks the connected module to transfer its stored records. */
export const beginSync =
  (): FunctionAction<void> =>
  ({ devices, dispatch, getState }) => {
    const { connectedTo } = getState().device
    if (!connectedTo) return
    dispatch({ type: BEGIN_SYNC })
    // The first record may already be waiting, so it can arrive right away.
    devices.beginSync(connectedTo)
  }

export const syncComplete = () => ({ type: SYNC_COMPLETE })
