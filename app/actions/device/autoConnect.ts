import { updateSavedDevices } from 'app/actions/profile/updateProfile'
import type { Device } from 'app/models/ModelRegistry'
import type { SavedDevice } from 'app/models/profile/User'
import type { AsyncAction } from 'app/types'
import { changeDevice } from './connectedDevice'
import {
  ADD_AUTOCONNECT_DEVICE,
  REMOVE_AUTOCONNECT_DEVICE,
  SET_AUTOCONNECT_DEVICES,
  SET_AUTOCONNECT_FLAG,
} from './types'

/** Sets or clears a flag. While any flag is set, no module is connected automatically. */
export const setAutoConnectFlag = (flag: 'management' | 'teardown', isSet: boolean) => ({
  type: SET_AUTOCONNECT_FLAG,
  flag,
  isSet,
})

export const setAutoConnectDevices = (devices?: readonly SavedDevice[] | null) => ({
  type: SET_AUTOCONNECT_DEVICES,
  devices,
})

/** Makes the phone connect to this module automatically, and to no other. */
export const addAutoConnectDevice =
  ({ uid, displayName }: Device): AsyncAction =>
  async ({ dispatch }) => {
    dispatch({ type: ADD_AUTOCONNECT_DEVICE, dev: { uid, displayName: displayName ?? uid } })
    await dispatch(updateSavedDevices())
  }

/** Saves the connected module and its truck, so that the phone connects to it automatically. */
export const keepModule =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { device, vehicle } = getState()
    const { connectedTo } = device
    if (!connectedTo) return
    // Save the truck first. The phone gives up on a module that seems to be in another truck.
    if (connectedTo.id !== null) {
      const lastVehicleVin = vehicle?.vin ?? ''
      const lastVehicleCmv = vehicle?.cmvPowerUnitNumber ?? ''
      await dispatch(
        changeDevice(connectedTo, ({ deviceInfo }) => ({
          deviceInfo: { ...deviceInfo, lastVehicleVin, lastVehicleCmv },
        })),
      )
    }
    await dispatch(addAutoConnectDevice(connectedTo))
  }

export const removeAutoConnectDevice =
  (dev: Device | SavedDevice | string): AsyncAction =>
  async ({ dispatch }) => {
    dispatch({ type: REMOVE_AUTOCONNECT_DEVICE, dev })
    await dispatch(updateSavedDevices())
  }
