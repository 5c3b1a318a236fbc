import { addToastNotificationOfType } from 'app/actions/notifications'
import { loadVehicle, setCmvPowerUnitNumber } from 'app/actions/vehicle'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { watchStore } from 'app/core/store'
import type { Device } from 'app/models/ModelRegistry'
import { NotificationTypes } from 'app/models/notifications'
import { isTyped, withoutMark } from 'app/models/vehicle/VIN'
import { getDeviceByUID } from 'app/services/localStorage/vehicles'
import type { AsyncAction, FunctionAction, State } from 'app/types'
import { removeAutoConnectDevice, setAutoConnectFlag } from './autoConnect'
import { changeDevice } from './connectedDevice'
import { activateForVehicle } from './registration'
import { syncComplete } from './stream'
import {
  BEGIN_CONNECT,
  DEV_FOUND,
  DISCONNECT,
  END_CONNECT,
  SET_IS_STREAMING,
  UPDATE_DEVICE_DATA,
} from './types'

const logger = getLogger('app.actions.device')

/**
 * Connects to a module and makes its truck the current vehicle. `forDeviceManager` means that the
 * driver has picked the module. Otherwise, it must still be in the truck where it was left. The
 * action "device/END_CONNECT" reports whether this worked. If the driver has picked the module,
 * this also throws if the truck can't be looked up.
 */
export const connect =
  (device: Device, forDeviceManager = false): AsyncAction =>
  async ({ devices, dispatch, getState, store }) => {
    assert(
      !getState().device.autoConnect || isSaved(device, getState()),
      'Reset autoConnect before connecting to an unconfigured device',
    )
    logger.debug(`in DeviceActions.connect, forDeviceManager=${forDeviceManager}`)
    // No other code can run between the last check and BEGIN_CONNECT.
    while (findLinked(getState())) await dispatch(disconnectIfConnected())
    dispatch({ type: BEGIN_CONNECT, dev: device })

    // During any wait, the module can be lost or given up, and another attempt can start.
    let isWanted = true
    const stopWatching = watchStore(store, getConnectingUid, () => {
      isWanted = false
    })
    const reportFailure = () => {
      // Another attempt reports its own result.
      if (isWanted || !findLinked(getState()))
        dispatch({ type: END_CONNECT, dev: device, success: false })
    }
    try {
      const connectedAt = await dispatch(openLink(device))
      const findVehicle = loadItsVehicle(forDeviceManager, () => isWanted)
      const isReady =
        connectedAt !== null &&
        (await dispatch(findVehicle).catch(error => {
          reportFailure()
          throw error
        }))
      const { connectingTo } = getState().device
      if (!isReady || !connectingTo) return reportFailure()
      const isSyncing = devices.getIsSyncing(connectingTo)
      dispatch({ type: END_CONNECT, dev: connectingTo.clone({ connectedAt }), success: true })
      if (!forDeviceManager && getState().vehicle?.cmvPowerUnitNumber)
        await dispatch(activateForVehicle())
      if (!isSyncing) dispatch(syncComplete())
    } finally {
      stopWatching()
    }
  }

export const disconnect =
  (device: Device): AsyncAction =>
  async ({ devices, dispatch }) => {
    dispatch(markStreamAsEnded(device))
    try {
      await devices.disconnect(device)
    } catch (error) {
      logger.debug(`error during disconnect ${error}`)
    }
    dispatch({ type: DISCONNECT, dev: device, intentional: true })
  }

export const disconnectIfConnected =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const device = findLinked(getState())
    if (device) await dispatch(disconnect(device))
  }

/** Handles a lost connection to a module. */
export const deviceDisconnected =
  (device: Device): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    logger.debug('in deviceDisconnected')
    const state = getState()
    // The driver is driving and has left the screen for connecting modules open. While it is open,
    // the phone wouldn't reconnect to the module.
    if (
      state.device.autoConnectFlags.management &&
      isStreaming(device, state) &&
      isSaved(device, state)
    )
      dispatch(setAutoConnectFlag('management', false))
    dispatch(markStreamAsEnded(device))
    dispatch({ type: DISCONNECT, dev: device, intentional: false })
  }

/**
 * Disconnects a module that reports another VIN than expected, so that it connects again. A VIN
 * that the driver typed may contain a mistake, so it stays valid until the next connection.
 */
export const checkVin =
  ({ uid, vin }: Device): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { device, vehicle } = getState()
    const { connectedTo, autoConnect } = device
    if (!autoConnect || connectedTo?.uid !== uid || !vin || !vehicle?.vin) return
    if (vin !== vehicle.vin && !isTyped(vehicle.vin)) await dispatch(disconnect(connectedTo))
  }

/** Adds a module that was found. Connects to it if the driver has left that to the phone. */
export const deviceFound =
  (device: Device): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    dispatch({ type: DEV_FOUND, dev: device })
    if (!mayConnect(device, getState())) return
    const { carrier } = getState()
    const known = carrier && (await db.dispatch(getDeviceByUID(carrier.id, device)))
    if (!known || !mayConnect(device, getState())) return
    logger.debug(`auto connect to ${known.displayName}`)
    await dispatch(connect(known))
  }

/** Returns the time of the connection, or null if it failed. */
const openLink =
  (device: Device): AsyncAction<Temporal.Instant | null> =>
  async ({ devices, dispatch }) => {
    try {
      const found = await devices.connect(device)
      assert(found, 'the module is no longer known')
      const { rssi, vin, engineConnected, firmwareVersion } = found
      const values = { rssi, vin, engineConnected, firmwareVersion }
      dispatch({ type: UPDATE_DEVICE_DATA, device: found, ...values })
      return Temporal.Now.instant()
    } catch (error) {
      logger.debug(`error during connect to ${device.displayName}: ${error}`)
      return null
    }
  }

/**
 * Makes the module's truck the current vehicle. Returns false if the module may not stay connected.
 * Its connection is then closed.
 */
const loadItsVehicle =
  (forDeviceManager: boolean, isWanted: () => boolean): AsyncAction<boolean> =>
  async ({ dispatch, getState }) => {
    const { connectingTo: device } = getState().device
    if (!device || !isWanted()) return false
    const vin = forDeviceManager ? device.vin : findExpectedVin(device)
    if (!vin && !forDeviceManager) {
      logger.debug('canceling auto connection due to vin change')
      if (device.vin === null) {
        // The module didn't respond. The search continues and will find it again.
        await dispatch(disconnect(device))
        return false
      }
      await dispatch(giveUp(device))
      await dispatch(
        changeDevice(device, ({ deviceInfo }) => ({
          deviceInfo: { ...deviceInfo, lastVehicleVin: '', lastVehicleCmv: '' },
        })),
      )
      return false
    }
    try {
      await dispatch(loadVehicle(vin, forDeviceManager, isWanted))
    } catch (error) {
      logger.debug(`error during loadVehicle(${vin}): ${error}`)
      if (!isWanted()) return false
      await dispatch(disconnect(device))
      if (forDeviceManager) throw error
      return false
    }
    if (!isWanted()) return false
    if (forDeviceManager) return true
    // Nothing is recorded for a truck without a number. If only the driver has entered the number,
    // the backend doesn't have it.
    const number = device.deviceInfo?.lastVehicleCmv
    if (number) dispatch(setCmvPowerUnitNumber(number))
    if (getState().vehicle) return true
    logger.debug('canceling auto connection due to missing vehicle')
    await dispatch(giveUp(device))
    return false
  }

/**
 * Returns the VIN of the truck where the module was left, or null if the module is in another
 * truck.
 */
function findExpectedVin({ vin, engineConnected, deviceInfo }: Device) {
  const last = deviceInfo?.lastVehicleVin
  if (!last) return null
  if (vin) return withoutMark(vin) === withoutMark(last) ? vin : null
  // Some trucks report their VIN only while the engine is running. Others never do, and the driver
  // has typed it.
  const isAsleep = vin === '' && !engineConnected
  return isAsleep || isTyped(last) ? last : null
}

/**
 * Disconnects a module and no longer connects to it automatically, so that the driver can decide.
 */
const giveUp =
  (device: Device): AsyncAction =>
  async ({ dispatch }) => {
    await dispatch(disconnect(device))
    const name = device.displayName ?? device.uid
    dispatch(addToastNotificationOfType(NotificationTypes.ELDNotConnected, { device: name }))
    await dispatch(removeAutoConnectDevice(device))
  }

const markStreamAsEnded =
  (device: Device): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    if (isStreaming(device, getState())) dispatch({ type: SET_IS_STREAMING, value: false })
  }

const isStreaming = ({ uid }: Device, { device }: State) =>
  device.isStreaming && device.connectedTo?.uid === uid

const isSaved = ({ uid }: Device, { device }: State) =>
  device.autoConnectDevices.some(saved => saved.uid === uid)

/** Returns true if the phone should reconnect to the module whose connection was lost. */
export const isAwaitingModule = (state: State) =>
  state.device.lostDevice !== null && isSaved(state.device.lostDevice, state)

const findLinked = ({ device: { connectingTo, connectedTo } }: State) => connectingTo ?? connectedTo

/** Returns true if the phone should connect to the module as soon as it is found. */
export const mayConnect = (found: Device, state: State) =>
  state.device.autoConnect && isSaved(found, state) && !findLinked(state)

const getConnectingUid = ({ device }: State) => device.connectingTo?.uid
