import { listen } from 'app/core/Emitter'
import type { RawData } from 'app/models/ModelRegistry'
import { BleChannel } from 'app/services/eld/channels/BleChannel'
import { DeviceManager } from 'app/services/eld/DeviceManager'
import { Central, type Radio } from '../truck/Central'
import { passUntil } from './clock'
import { findModule } from './truck'

/** For tests: the `devices` of a phone whose Bluetooth reaches the modules. */
export function createBluetoothDevices(...radios: Radio[]) {
  const central = new Central(radios)
  const channel = new BleChannel(central)
  const devices = new DeviceManager()
  devices.addChannel('ble', channel)
  return { central, channel, devices }
}

/** The same, with the module found, connected and listened to. */
export async function connectOverBluetooth(radio: Radio) {
  const phone = createBluetoothDevices(radio)
  const { devices } = phone
  const records: RawData[] = []
  listen(devices, 'newStreamedRecord', record => records.push(record))
  const found = await passUntil(findModule(devices))
  const device = (await passUntil(devices.connect(found)))!
  devices.endEnumeration()
  devices.beginStream(device)
  return { ...phone, device, records }
}
