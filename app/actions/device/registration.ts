import { withBusyFlag } from 'app/actions/busy'
import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import { Device } from 'app/models/ModelRegistry'
import { getAccessToken } from 'app/reducers/user'
import { getDeviceByUID } from 'app/services/localStorage/vehicles'
import type { ActionContext, AsyncAction } from 'app/types'
import { keepModule } from './autoConnect'
import { changeDevice } from './connectedDevice'
import { beginStreaming } from './stream'
import { SET_RESOLVED_DEVICE } from './types'

const logger = getLogger('app.actions.device')

/**
 * Finds out which carrier the module belongs to, and puts the result into `resolvedDevice` in the
 * store.
 */
export const resolveDevice = (device: Device) =>
  withBusyFlag('LOOKING UP DEVICE', async context => {
    const { db, dispatch, getState } = context
    const carrierId = getState().carrier?.id ?? null
    const known =
      (await db.dispatch(getDeviceByUID(carrierId, device))) ??
      (await findAtBackend(device, context))
    const resolved = known ?? device.clone({ carrierId, deviceInfo: { isNewDevice: true } })
    const { vin, rssi, engineConnected, firmwareVersion } = device
    dispatch({
      type: SET_RESOLVED_DEVICE,
      device: resolved.clone({ vin, rssi, engineConnected, firmwareVersion }),
    })
  })

export const clearResolvedDevice = () => ({ type: SET_RESOLVED_DEVICE, device: null })

/** Registers the connected module with the backend, and stores it. */
export const syncDevice = (): AsyncAction => async context => {
  const { dispatch, getState } = context
  const { carrier, device } = getState()
  const { connectedTo } = device
  assert(connectedTo, 'no connected device')
  const values = connectedTo.remoteId ? null : await register(connectedTo, context)
  const { id, carrierId } = connectedTo
  if (carrierId === null) logger.debug('forcing set of carrierId')
  if (!values && id !== null && carrierId !== null) return
  await dispatch(
    changeDevice(connectedTo, latest => ({
      ...values,
      carrierId: latest.carrierId ?? carrier?.id,
    })),
  )
}

/**
 * Returns the backend's ID for a stored module, or null if it has none for this carrier. If the
 * module is connected, it is registered first. Any other module must already be in the backend.
 */
export const getDeviceRemoteId =
  (device: Device): AsyncAction<string | null> =>
  async context => {
    const { dispatch, getState } = context
    const { id } = device
    if (device.remoteId) return device.remoteId
    const isConnected = () => getState().device.connectedTo?.id === id
    if (isConnected()) {
      await dispatch(syncDevice()).catch(error =>
        logger.debug(`cannot register device=${id}, error=${describeError(error)}`),
      )
    }
    if (isConnected()) return getState().device.connectedTo!.remoteId
    const found = await findAtBackend(device, context)
    if (!found?.carrierId) return null
    const { remoteId, displayName } = found
    await dispatch(changeDevice(device, () => ({ remoteId, displayName })))
    logger.info(`found remoteId=${remoteId} for device=${id}`)
    return remoteId
  }

/** Starts recording what the truck does, now that the truck is known. */
export const activateForVehicle =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    logger.debug('in activateForVehicle')
    try {
      await dispatch(syncDevice())
    } catch (error) {
      // A module that is stored on this phone can record even without the backend.
      if (!getState().device.connectedTo?.id) throw error
      logger.warn(`the module is not registered yet, error=${describeError(error)}`)
    }
    dispatch(beginStreaming())
    // The driver may drive off without closing the screen.
    if (getState().device.autoConnectFlags.management) await dispatch(keepModule())
  }

/**
 * Registers the module and returns the backend's values for it, or null if it belongs to another
 * carrier.
 */
async function register(device: Device, context: ActionContext) {
  const { backend, getState } = context
  try {
    const { id } = await backend.createDevice(getAccessToken(getState()), device)
    return { remoteId: id }
  } catch (error) {
    if (!BackendError.matchesCode(error, BackendError.NodeAlreadyExists)) throw error
    const known = await findAtBackend(device, context)
    if (!known?.carrierId) return null
    const { remoteId, productName, serialNumber, displayName } = known
    return { remoteId, productName, serialNumber, displayName }
  }
}

/** Returns the module from the backend. `carrierId` is null if it belongs to another carrier. */
async function findAtBackend(
  { productName, serialNumber }: Device,
  { backend, getState }: ActionContext,
) {
  const token = getAccessToken(getState())
  try {
    const found = await backend.getDeviceByNameAndSerial(token, productName!, serialNumber!)
    const { carrier } = getState()
    const isOurs = carrier && found?.carrier_id === carrier.remoteId
    return found && Device.fromBackend(found).clone({ carrierId: isOurs ? carrier.id : null })
  } catch (error) {
    if (!BackendError.matchesCode(error, BackendError.NodeNotFound)) throw error
    return null
  }
}
