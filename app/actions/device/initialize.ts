/*
 * Connects the events of the device services to the store. Each listener passes its value to an
 * action, and a failing action is logged without affecting later events. Once the listeners are in
 * place, the saved simulator host is restored and the current Bluetooth state is read.
 */
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { DeviceEvents } from 'app/services/eld/DeviceManager'
import type { AsyncAction } from 'app/types'
import { checkVin, deviceDisconnected, deviceFound } from './connect'
import { updateDeviceData } from './connectedDevice'
import { onBleDeviceScanError, setBleState } from './enumeration'
import { newStoredRecord, newStreamedRecord } from './records'
import { restoreEldSimHost } from './simulator'

const logger = getLogger('app.actions.device')

/** Starts updating the store with events from the ELD modules. */
export const initialize =
  (): AsyncAction =>
  async ({ devices, dispatch }) => {
    const on = <E extends keyof DeviceEvents>(
      event: E,
      handle: (value: DeviceEvents[E]) => unknown,
    ) =>
      devices.addListener(event, async value => {
        try {
          // Without `await`, a rejected promise from an asynchronous action would escape this
          // `catch`.
          await handle(value)
        } catch (error) {
          logger.error(`failed to handle ${event}, error=${describeError(error)}`)
        }
      })

    on('foundDevice', device => dispatch(deviceFound(device)))
    on('newStreamedRecord', record => dispatch(newStreamedRecord(record)))
    on('newStoredRecord', record => dispatch(newStoredRecord(record)))
    on('disconnected', device => dispatch(deviceDisconnected(device)))
    on('bleState', state => dispatch(setBleState(state)))
    on('bleDeviceScanError', error => dispatch(onBleDeviceScanError(error)))
    on('adaptorPropertyChanged', ({ device, change }) => {
      dispatch(updateDeviceData(device, change))
      // The new value is in the store before the VIN is checked. Returning the promise lets `on`
      // log a failed check.
      return change.name === 'vin' && dispatch(checkVin(device))
    })

    await dispatch(restoreEldSimHost())
    // The state may have been set before the listener existed, so it's read once here.
    const bleState = devices.getChannel('ble')?.getState()
    if (bleState) dispatch(setBleState(bleState))
  }
