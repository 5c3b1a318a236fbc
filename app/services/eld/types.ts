import type { Listenable } from 'app/core/Emitter'
import type { Device, RawData } from 'app/models/ModelRegistry'
import type { Characteristic, Peripheral, Service } from 'app/platform/bluetooth/types'

/** What a module reports about itself, apart from records. Each one is a field of `Device`. */
export interface DeviceProperties {
  vin: string
  /** As shown to the driver. */
  firmwareVersion: string
  engineConnected: boolean
  rssi: number
  /** How many of its stored records the module has transferred so far. */
  syncProgress: { progress: number; total: number }
}

export type PropertyChange = {
  [P in keyof DeviceProperties]: { name: P; value: DeviceProperties[P] }
}[keyof DeviceProperties]

export interface AdaptorEvents {
  propertyChanged: PropertyChange
  newStreamedBleRecord: RawData
  /** A stored record. The module keeps it until `ackStoredRecord` is called. */
  newStoredBleRecord: RawData
}

/**
 * Speaks the protocol of one ELD module. A channel creates the adaptor when it finds the module,
 * and may use it for several connections.
 */
export interface DeviceAdaptor extends Listenable<AdaptorEvents> {
  readonly obj: PeripheralHandle
  readonly productName: string
  /** Null until the module has reported it. */
  readonly serialNumber: string | null
  readonly displayName: string
  readonly channelId: string | null
  readonly rssi: number | null
  /** Null until the module has reported it. Empty if the truck has none. */
  readonly vin: string | null
  readonly firmwareVersion: string | null
  readonly displayFwVersion: string | null
  /** Null until known. */
  readonly engineConnected: boolean | null
  readonly engineRunning: boolean | null
  /** True if the module records while no phone is connected, and transfers those records later. */
  readonly keepsRecords: boolean
  /** True while stored records are transferred. Reading this can send commands to the module. */
  readonly isSyncing: boolean

  /** Asks for a serial number that isn't advertised. Opens and closes its own connection. */
  querySerialNumber?(): Promise<void>
  /** Returns the characteristic that delivers the messages, if the module streams them. */
  findStreamCharacteristics?(services: readonly Service[]): Characteristic | null
  initBleStream?(): void
  bleStreamHandler?(error: Error | null, value: Uint8Array): void
  /** Handles one complete message of the stream. */
  parseMessage?(text: string): void
  /** Runs as the last step of connecting. */
  configureDevice(services: readonly Service[]): Promise<void>
  /** Runs as the first step of disconnecting. */
  closeDevice(): Promise<void>
  beginSync(): void
  ackStoredRecord?(seqGen: number, seqNo: number): Promise<void>
  sendCommand?(text: string): Promise<void>
}

/** What an adaptor knows about a module before connecting, and all that a simulated one has. */
export type PeripheralHandle = Pick<Peripheral, 'name' | 'rssi'> & Partial<Peripheral>

export interface ChannelEvents {
  state: string
  deviceScanError: Error | null
  foundDevice: { device: Device; adaptor: DeviceAdaptor }
  streaming: boolean
  adaptorPropertyChanged: { adaptor: DeviceAdaptor; change: PropertyChange }
  newStreamedRecord: { adaptor: DeviceAdaptor; record: RawData }
  newStoredRecord: { adaptor: DeviceAdaptor; record: RawData }
  /** The connection was lost. The event isn't sent if the app disconnected on purpose. */
  disconnected: DeviceAdaptor
}

/** What adaptors need from the channel that created them. */
export interface AdaptorChannel extends Listenable<ChannelEvents> {
  /** Rejects if the characteristic is null. */
  writeBytes?(bytes: Uint8Array, characteristic: Characteristic | null): Promise<void>
  /** Sends a text command to a simulated module. Only channels for simulated modules have it. */
  sendSimCommand?(text: string): void
  onDeviceDisconnected(error: Error | null, adaptor: DeviceAdaptor, force?: boolean): Promise<void>
}
