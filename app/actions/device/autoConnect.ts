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

/** While any flag is set, no module is connected by itself. */
export const setAutoConnectFlag = (flag: 'management' | 'teardown', isSet: boolean) => ({
  type: SET_AUTOCONNECT_FLAG,
  flag,
  isSet,
})

export const setAutoConnectDevices = (devices?: readonly SavedDevice[] | null) => ({
  type: SET_AUTOCONNECT_DEVICES,
  devices,
})

/** From now on the phone connects to this module by itself, and to no other. */
export const addAutoConnectDevice =
  ({ uid, displayName }: Device): AsyncAction =>
  async ({ dispatch }) => {
    dispatch({ type: ADD_AUTOCONNECT_DEVICE, dev: { uid, displayName: displayName ?? uid } })
    await dispatch(updateSavedDevices())
  }

/** Keeps the connected module, with the truck it is in. */
export const keepModule =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { device, vehicle } = getState()
    const { connectedTo } = device
    if (!connectedTo) return
    // First the truck: a module that is in another one would be given up.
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
