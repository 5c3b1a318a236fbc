import { createRecordChanger } from 'app/actions/changeRecord'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import type { Device } from 'app/models/ModelRegistry'
import type { DeviceInfo } from 'app/models/vehicle/Device'
import type { PropertyChange, StoredRecordStatus } from 'app/services/eld/types'
import { saveDevice } from 'app/services/localStorage/vehicles'
import type { AsyncAction, FunctionAction } from 'app/types'
import { UPDATE_CONNECTED_DEVICE, UPDATE_DEVICE_DATA, UPDATE_DEVICE_RECORD_STATUS } from './types'

const logger = getLogger('app.actions.device')

type DeviceValues = Parameters<Device['clone']>[0]

const setConnectedDevice = (device: Device) => ({ type: UPDATE_CONNECTED_DEVICE, device })

/** Stores a change of a module, whether it is connected or not. */
export const changeDevice = createRecordChanger<Device>({
  save: saveDevice,
  findCopy: ({ device: { connectedTo } }, { uid }) =>
    connectedTo?.uid === uid ? connectedTo : null,
  setCopy: setConnectedDevice,
})

/** Changes the connected module; one that isn't stored yet changes in the store alone. */
const changeConnectedDevice =
  (getChanges: (latest: Device) => DeviceValues): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { connectedTo } = getState().device
    assert(connectedTo, 'no connected device')
    logger.trace(`UPDATE_CONNECTED_DEVICE ${JSON.stringify(getChanges(connectedTo))}`)
    if (connectedTo.id !== null) await dispatch(changeDevice(connectedTo, getChanges))
    else dispatch(setConnectedDevice(connectedTo.clone(getChanges(connectedTo))))
  }

export const updateConnectedDevice = (changes: DeviceValues) => changeConnectedDevice(() => changes)

/** Keeps the other entries. One that is undefined is removed. */
export const updateDeviceInfo = (changes: DeviceInfo) =>
  changeConnectedDevice(({ deviceInfo }) => ({ deviceInfo: { ...deviceInfo, ...changes } }))

export const updateSyncedSeqNo = (lastSyncedSeqNo: number, lastSyncedSeqGen: number) =>
  updateConnectedDevice({ lastSyncedSeqNo, lastSyncedSeqGen })

export const updateProcessedSeqNo = (lastProcessedSeqNo: number, lastProcessedSeqGen: number) =>
  updateConnectedDevice({ lastProcessedSeqNo, lastProcessedSeqGen })

export const updateUploadedSeqNo = (lastUploadedSeqNo: number, lastUploadedSeqGen: number) =>
  updateConnectedDevice({ lastUploadedSeqNo, lastUploadedSeqGen })

export const updateCurrentSeqGen = (currentSeqGen: number) =>
  updateConnectedDevice({ currentSeqGen })

export const updateDeviceData = (device: Device, { name, value }: PropertyChange) => ({
  type: UPDATE_DEVICE_DATA,
  device,
  [name]: value,
})

/** Takes over which records the connected module holds. */
export const updateDeviceRecordStatus =
  ({ uid }: Device, { oldest, newest, free }: StoredRecordStatus): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    const { connectedTo } = getState().device
    if (connectedTo?.uid !== uid) return
    logger.trace(`got storedRecordStatus ${oldest} ${newest} ${free}`)
    const status = { firstSeqNo: oldest, lastSeqNo: newest, numFree: free }
    if (connectedTo.clone(status) !== connectedTo)
      dispatch({ type: UPDATE_DEVICE_RECORD_STATUS, ...status })
  }
