import { getLogger } from 'app/core/logging'
import type { AsyncAction } from 'app/types'
import { addAutoConnectDevice, setAutoConnectFlag } from './autoConnect'
import { disconnect } from './connect'
import { updateDeviceInfo } from './connectedDevice'

const logger = getLogger('app.actions.device')

/** Only the driver connects modules now, on a screen that calls `finishManagementMode` as it goes. */
export const startManagementMode = () => setAutoConnectFlag('management', true)

/** Keeps the module that the driver leaves connected, with the truck it is in. */
export const finishManagementMode =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    try {
      const { connectedTo, connectingTo } = getState().device
      if (connectingTo) {
        // Nobody is left to say which truck it is in, and without one it would record nothing.
        logger.warn('oops: connection still in progress when exiting mgmt mode')
        await dispatch(disconnect(connectingTo))
      }
      if (!connectedTo) return
      await dispatch(addAutoConnectDevice(connectedTo))
      const { device, vehicle } = getState()
      if (!device.connectedTo?.id) return
      const { vin, cmvPowerUnitNumber } = vehicle ?? {}
      await dispatch(
        updateDeviceInfo({ lastVehicleVin: vin ?? '', lastVehicleCmv: cmvPowerUnitNumber ?? '' }),
      )
    } finally {
      // Left set, it would keep every saved module from being connected.
      dispatch(setAutoConnectFlag('management', false))
    }
  }
