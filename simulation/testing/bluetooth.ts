import { listen } from 'app/core/Emitter'
import type { RawData } from 'app/models/ModelRegistry'
import { BleChannel } from 'app/services/eld/channels/BleChannel'
import { DeviceManager } from 'app/services/eld/DeviceManager'
import { Central, type Radio } from '../truck/Central'
import { runTimersUntil } from './clock'
import { findModule } from './truck'

/** Creates the `devices` of a phone that can reach these modules over Bluetooth. */
export function createBluetoothDevices(...radios: Radio[]) {
  const central = new Central(radios)
  const channel = new BleChannel(central)
  const devices = new DeviceManager()
  devices.addChannel('ble', channel)
  return { central, channel, devices }
}

/** Finds the module and connects to it. Also collects its records. */
export async function connectOverBluetooth(radio: Radio) {
  const phone = createBluetoothDevices(radio)
  const { devices } = phone
  const records: RawData[] = []
  listen(devices, 'newStreamedRecord', record => records.push(record))
  const found = await runTimersUntil(findModule(devices))
  const device = (await runTimersUntil(devices.connect(found)))!
  devices.endEnumeration()
  devices.beginStream(device)
  return { ...phone, device, records }
}
