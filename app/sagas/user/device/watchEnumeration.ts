import { SET_APP_STATE } from 'app/actions/app/types'
import {
  ADD_AUTOCONNECT_DEVICE,
  beginEnumeration,
  DISCONNECT,
  disconnectIfConnected,
  END_CONNECT,
  endEnumeration,
  REMOVE_AUTOCONNECT_DEVICE,
  SET_AUTOCONNECT_DEVICES,
  SET_AUTOCONNECT_FLAG,
  SET_BLE_STATE,
  setAutoConnectDevices,
} from 'app/actions/device'
import { isOfType } from 'app/core/store'
import { getServices, put, putResolve, shield, take } from 'app/core/tasks'

/** Scans for ELD modules while the driver needs one. */
export function* watchEnumeration() {
  const { getState } = yield* getServices()
  try {
    yield* put(setAutoConnectDevices(getState().user?.savedDevices))
    if (getState().device.autoConnect) yield* put(beginEnumeration())
    while (true) {
      const action = yield* take([
        SET_AUTOCONNECT_FLAG,
        SET_AUTOCONNECT_DEVICES,
        ADD_AUTOCONNECT_DEVICE,
        REMOVE_AUTOCONNECT_DEVICE,
        END_CONNECT,
        DISCONNECT,
        SET_APP_STATE,
        SET_BLE_STATE,
      ])
      const { autoConnect, autoConnectFlags, connectedTo, isScanning } = getState().device
      if (isOfType(action, SET_APP_STATE) || isOfType(action, SET_BLE_STATE)) {
        const isBack = isOfType(action, SET_APP_STATE)
          ? action.appState === 'active'
          : action.bleState === 'PoweredOn'
        if (!isBack || !isScanning) continue
        // The phone may have stopped the scan in the meantime.
        yield* put(endEnumeration())
        yield* put(beginEnumeration())
      } else if (
        isOfType(action, SET_AUTOCONNECT_FLAG) &&
        action.isSet &&
        action.flag === 'management'
      ) {
        yield* put(beginEnumeration())
      } else if (!autoConnectFlags.management) {
        yield* put(autoConnect && !connectedTo ? beginEnumeration() : endEnumeration())
      }
    }
  } finally {
    yield* shield(function* leaveModules() {
      yield* put(setAutoConnectDevices())
      yield* put(endEnumeration())
      yield* putResolve(disconnectIfConnected())
    })
  }
}
