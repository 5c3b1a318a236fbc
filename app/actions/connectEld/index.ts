/*
 * Connects the phone to an ELD module and reports problems to the wizard. A picked module is first
 * looked up and checked against the driver's carrier; a known one is then connected directly,
 * while a new one waits until the driver confirms and `connectEldDevice` is dispatched. Both ways
 * end in `connectAndRegister`, which drops the current connection, connects, and registers the
 * module if it has no local id yet. Expected backend errors become a `BleEldError` in the store,
 * and others are thrown to the caller.
 */
import { withBusyFlag } from 'app/actions/busy'
import {
  clearResolvedDevice,
  connect,
  disconnect,
  disconnectIfConnected,
  resolveDevice,
  syncDevice,
} from 'app/actions/device'
import { setVehicle } from 'app/actions/vehicle'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import type { Carrier, Device } from 'app/models/ModelRegistry'
import { BleEldError } from 'app/models/vehicle/BleEldError'
import { getDeviceByUID } from 'app/services/localStorage/vehicles'
import type { AsyncAction } from 'app/types'
import { SET_CONNECT_ELD_ERROR, SET_IS_NEW_DEVICE } from './types'

export * from './types'

const logger = getLogger('app.actions.connectEld')

export const setIsNewEldDevice = (isNewEldDevice: boolean) => ({
  type: SET_IS_NEW_DEVICE,
  isNewEldDevice,
})

/**
 * Only closes the question about a new module. It doesn't end a connection.
 */
export const cancelConnectEldDevice = () => setIsNewEldDevice(false)

export const setConnectEldError = (eldError: BleEldError) => ({
  type: SET_CONNECT_ELD_ERROR,
  eldError,
})

/**
 * Connects to the module that the driver has picked. If the module is new, asks the driver for
 * confirmation first.
 */
export const connectEldDeviceIfNotNew =
  (picked: Device): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { carrier } = getState()
    const resolved = await dispatch(lookUp(picked))
    // The driver may have left the screen.
    if (!getState().device.autoConnectFlags.management) return
    const eldError = findObstacle(resolved, carrier)
    // Also dispatched for `NoError`, which removes the message of an earlier attempt.
    dispatch(setConnectEldError(eldError))
    if (!resolved || eldError !== BleEldError.NoError) return
    // A module without `deviceInfo` counts as known and is connected without a question.
    const isNew = resolved.deviceInfo?.isNewDevice === true
    dispatch(setIsNewEldDevice(isNew))
    if (!isNew) await dispatch(connectEldDevice(resolved, true))
  }

export const connectEldDevice =
  (device: Device, fromConnectIfNotNew = false): AsyncAction =>
  async ({ dispatch }) => {
    logger.debug(
      `Connecting to eld device ${device.displayName} fromConnectIfNotNew ${fromConnectIfNotNew}`,
    )
    const connectIt = connectAndRegister(device)
    // Don't reset `isNewEldDevice` here. If the driver has given up on this module, the flag may
    // already belong to the next one.
    if (fromConnectIfNotNew) return dispatch(connectIt)
    try {
      // The driver has confirmed a new module on this path, so the question is closed whether or
      // not the connection succeeds.
      await dispatch(withBusyFlag('CONNECTING ELD DEVICE', connectIt))
    } finally {
      dispatch(setIsNewEldDevice(false))
    }
  }

/** Looks up the module. Returns null if the backend was needed but couldn't be reached. */
const lookUp =
  (device: Device): AsyncAction<Device | null> =>
  async ({ dispatch, getState }) => {
    try {
      await dispatch(resolveDevice(device))
    } catch (error) {
      if (!BackendError.matchesCode(error, BackendError.ConnectionFailed)) throw error
      return null
    }
    // Read the result before clearing it. Clearing keeps it from being left behind in the store
    // for a later lookup.
    const { resolvedDevice } = getState().device
    dispatch(clearResolvedDevice())
    return resolvedDevice
  }

function findObstacle(device: Device | null, carrier: Carrier | null) {
  if (!device) return BleEldError.ServerConnectionError
  // The null check keeps a module without a carrier from matching a carrier that has no id either.
  const isOurs = device.carrierId !== null && device.carrierId === carrier?.id
  return isOurs ? BleEldError.NoError : BleEldError.CarrierMismatch
}

const connectAndRegister =
  (device: Device): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    // Disconnect first, because the log then records the last readings of the vehicle.
    await dispatch(disconnectIfConnected())
    dispatch(setVehicle(null))
    const carrierId = getState().carrier?.id ?? null
    // Searches under the current carrier only, so a record from a former carrier isn't reused and
    // the module gets a new one.
    const stored = await db.dispatch(getDeviceByUID(carrierId, device))
    try {
      await dispatch(connect(stored ?? device, true))
    } catch (error) {
      if (!BackendError.matchesCode(error, BackendError.ConnectionFailed)) throw error
      dispatch(setConnectEldError(BleEldError.ServerConnectionError))
    }
    // Read the state again, because the attempt may have ended without a connection. A device that
    // already has a local id needs no registration; one with a null id goes on to `syncDevice`.
    const { connectedTo } = getState().device
    if (!connectedTo || connectedTo.id !== null) return
    try {
      await dispatch(syncDevice())
    } catch (error) {
      logger.debug(`got error from syncDevice: ${toError(error).message}`)
      const eldError = explain(error)
      if (eldError) dispatch(setConnectEldError(eldError))
      // Otherwise the module would look connected but record nothing.
      await dispatch(disconnect(connectedTo))
      // An error without a message for the driver is passed on, but only after the module has been
      // disconnected.
      if (!eldError) throw error
    }
  }

/**
 * Translates a registration error for the driver, or returns null if it is neither a connection
 * failure nor a refusal. Only the first entry of `errors` is considered, and a missing or empty
 * list gives `RejectedError`.
 */
function explain(error: unknown) {
  if (BackendError.matchesCode(error, BackendError.ConnectionFailed))
    return BleEldError.ServerConnectionError
  if (!BackendError.matchesCode(error, BackendError.InvalidRequest)) return null
  const [first] = ((error as BackendError).errors ?? []) as { reason?: string }[]
  return first?.reason === 'ManualSetupRequired'
    ? BleEldError.ManualSetupRequiredError
    : BleEldError.RejectedError
}
