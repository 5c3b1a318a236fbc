import { AppState } from 'react-native'
import {
  type Characteristic as BleCharacteristic,
  type Device as BleDevice,
  type BleError,
  BleErrorCode,
  BleManager,
  ScanMode,
  type State,
} from 'react-native-ble-plx'
import { permission } from './permission'
import type { AdapterState, Bluetooth, Characteristic, Peripheral, ScanListener } from './types'

/**
 * A phone reports these when there is no connection anymore. An iPhone also does so if it was still
 * connecting.
 */
const endCodes = [BleErrorCode.DeviceNotConnected, BleErrorCode.OperationCancelled]

let manager: BleManager
let reportState: (state: AdapterState) => void
/** Null while no scan is wanted. */
let scanListener: ScanListener | null = null
let isRefused = false
/** Settles when the driver has answered the latest request for the permission. */
let answer: Promise<unknown> = Promise.resolve()
/**
 * Android reports that the driver is back before it reports the answer. This is the longest delay,
 * in ms.
 */
const answerMs = 1000

export const bluetooth = {
  listen(onState) {
    manager = new BleManager()
    reportState = onState
    manager.onStateChange((state: `${State}`) => onState(state), true)
    AppState.addEventListener('change', recheckPermission)
  },
  scan(listener) {
    scanListener = listener
    startScan(listener).catch(listener.onError)
  },
  stopScan() {
    scanListener = null
    // This only fails if the adapter is off, which ends every scan anyway.
    manager.stopDeviceScan().catch(() => {})
  },
} satisfies Bluetooth

async function startScan(listener: ScanListener) {
  // If two scans were running, both listeners would get the results of both.
  await manager.stopDeviceScan()
  await askPermission()
  if (isRefused) reportState('Unauthorized')
  if (isRefused || scanListener !== listener) return
  const options = { allowDuplicates: true, scanMode: ScanMode.Balanced }
  await manager.startDeviceScan(null, options, (error, device) => {
    if (error) listener.onError(error)
    else if (device) listener.onFound(toPeripheral(device))
  })
}

/** Asks for the Bluetooth permission, unless the driver has already denied it. */
async function askPermission() {
  // If the window with the question was destroyed, the answer never arrives.
  await Promise.race([answer, new Promise(resolve => setTimeout(resolve, answerMs))])
  if (isRefused) return
  const request = permission.request().then(isGranted => {
    isRefused = !isGranted
  })
  answer = request.catch(() => {})
  await request
}

/**
 * Checks again when the driver returns to the app, because the permission can be granted in the
 * system's settings.
 */
async function recheckPermission() {
  if (!isRefused || !(await permission.isGranted())) return
  isRefused = false
  reportState((await manager.state()) as `${State}`)
}

function toPeripheral({ id, name, localName, serviceUUIDs, rssi }: BleDevice): Peripheral {
  return {
    id,
    name: localName ?? name,
    serviceIds: (serviceUUIDs ?? []).map(uuid => uuid.toLowerCase()),
    rssi,
    connect: waits => connect(id, waits),
    readRssi: async () => (await manager.readRSSIForDevice(id)).rssi!,
    onDisconnected(listener) {
      const subscription = manager.onDeviceDisconnected(id, listener)
      return () => subscription.remove()
    },
    async cancelConnection() {
      try {
        // On Android, connecting starts with this call, too. Waiting for it keeps the cancel from
        // overtaking it.
        await manager.isDeviceConnected(id)
        await manager.cancelDeviceConnection(id)
      } catch (error) {
        if (!endCodes.includes((error as BleError).errorCode)) throw error
      }
    },
  }
}

async function connect(id: string, autoConnect = false) {
  await manager.connectToDevice(id, { autoConnect })
  const device = await manager.discoverAllServicesAndCharacteristicsForDevice(id)
  const services = await device.services()
  return Promise.all(
    services.map(async service => ({
      id: service.uuid.toLowerCase(),
      characteristics: (await service.characteristics()).map(toCharacteristic),
    })),
  )
}

function toCharacteristic(characteristic: BleCharacteristic): Characteristic {
  const { uuid, isWritableWithResponse, isWritableWithoutResponse } = characteristic
  return {
    id: uuid.toLowerCase(),
    isWritableWithResponse,
    isWritableWithoutResponse,
    read: async () => toBytes((await characteristic.read()).value),
    async write(value, withResponse) {
      const text = btoa(String.fromCharCode(...value))
      if (withResponse) await characteristic.writeWithResponse(text)
      else await characteristic.writeWithoutResponse(text)
    },
    monitor(listener) {
      const subscription = characteristic.monitor((error, next) =>
        listener(error, toBytes(next?.value)),
      )
      return () => subscription.remove()
    },
  }
}

const toBytes = (base64: string | null | undefined) =>
  Uint8Array.from(atob(base64 ?? ''), character => character.charCodeAt(0))
