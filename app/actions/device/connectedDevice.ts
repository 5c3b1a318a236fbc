import { createRecordChanger } from 'app/actions/changeRecord'
import { assert } from 'app/core/assert'
import type { Device } from 'app/models/ModelRegistry'
import type { DeviceInfo } from 'app/models/vehicle/Device'
import type { PropertyChange } from 'app/services/eld/types'
import { saveDevice } from 'app/services/localStorage/vehicles'
import type { AsyncAction } from 'app/types'
import { UPDATE_CONNECTED_DEVICE, UPDATE_DEVICE_DATA } from './types'

/** Stores a change to a module, whether it is connected or not. */
export const changeDevice = createRecordChanger<Device>({
  save: saveDevice,
  findCopy: ({ device: { connectedTo } }, { uid }) =>
    connectedTo?.uid === uid ? connectedTo : null,
  setCopy: device => ({ type: UPDATE_CONNECTED_DEVICE, device }),
})

/**
 * Changes some entries in the connected module's info and keeps the others. An undefined entry is
 * removed.
 */
export const updateDeviceInfo =
  (changes: DeviceInfo): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { connectedTo } = getState().device
    assert(connectedTo, 'no connected device')
    await dispatch(
      changeDevice(connectedTo, ({ deviceInfo }) => ({
        deviceInfo: { ...deviceInfo, ...changes },
      })),
    )
  }

export const updateDeviceData = (device: Device, { name, value }: PropertyChange) => ({
  type: UPDATE_DEVICE_DATA,
  device,
  [name]: value,
})
