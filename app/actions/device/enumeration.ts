/*
 * Starts and ends the search for modules, and keeps the device services and the store in step:
 * each action calls `devices` first and then dispatches the matching change. `restartEnumeration`
 * combines the two, using the start time that `beginEnumeration` has put into the store.
 */
import type { AsyncAction, FunctionAction } from 'app/types'
import { BEGIN_ENUMERATION, END_ENUMERATION, SET_BLE_DEVICE_SCAN_ERR, SET_BLE_STATE } from './types'

/** A shorter scan may not have found all the modules nearby. */
const minScanSeconds = 20

export const setBleState = (bleState: string) => ({ type: SET_BLE_STATE, bleState })

export const onBleDeviceScanError = (error: Error | null) => ({
  type: SET_BLE_DEVICE_SCAN_ERR,
  error,
})

export const clearBleDeviceScanError = () => onBleDeviceScanError(null)

export const beginEnumeration =
  (): FunctionAction<void> =>
  ({ devices, dispatch }) => {
    devices.beginEnumeration()
    dispatch({ type: BEGIN_ENUMERATION, startTime: Temporal.Now.instant() })
  }

export const endEnumeration =
  (): FunctionAction<void> =>
  ({ devices, dispatch }) => {
    devices.endEnumeration()
    dispatch({ type: END_ENUMERATION })
  }

/** Forgets the modules that were found, and searches again. */
export const restartEnumeration =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { connectingTo, isScanning, scanStarted } = getState().device
    // A restart during a connection attempt does nothing.
    if (connectingTo) return
    if (isScanning) {
      // A scan without a known start counts as 20 seconds old, so it can be restarted. A scan of
      // 19.9 seconds can't.
      const age = scanStarted?.until(Temporal.Now.instant()).total('seconds') ?? minScanSeconds
      if (age < minScanSeconds) return
      dispatch(endEnumeration())
    }
    dispatch(beginEnumeration())
  }
