import type { Listenable } from 'app/core/Emitter'
import type { Device, RawData } from 'app/models/ModelRegistry'
import type { Characteristic, Peripheral, Service } from 'app/platform/bluetooth/types'

/** What a module tells of itself beside its records; each is a field of `Device`. */
export interface DeviceProperties {
  vin: string
  /** As shown to the driver. */
  firmwareVersion: string
  engineConnected: boolean
  rssi: number
  /** How many of its stored records the module has handed over. */
  syncProgress: { progress: number; total: number }
}

export type PropertyChange = {
  [P in keyof DeviceProperties]: { name: P; value: DeviceProperties[P] }
}[keyof DeviceProperties]

export interface AdaptorEvents {
  propertyChanged: PropertyChange
  newStreamedBleRecord: RawData
  /** Waits for `ackStoredRecord`. */
  newStoredBleRecord: RawData
}

/**
 * Speaks the language of one ELD module. A channel makes it when it finds the module, connects it,
 * and may connect the same one again later.
 */
export interface DeviceAdaptor extends Listenable<AdaptorEvents> {
  readonly obj: PeripheralHandle
  readonly productName: string
  /** Null until the module has told it. */
  readonly serialNumber: string | null
  readonly displayName: string
  readonly channelId: string | null
  readonly rssi: number | null
  /** Null until the module has told it; empty if the truck has none. */
  readonly vin: string | null
  readonly firmwareVersion: string | null
  readonly displayFwVersion: string | null
  /** Null until known. */
  readonly engineConnected: boolean | null
  readonly engineRunning: boolean | null
  /** The module notes what happens while no phone listens, and hands it over later. */
  readonly keepsRecords: boolean
  /** The module still hands over stored records. Reading it can send commands. */
  readonly isSyncing: boolean

  /** Asks for a serial number that the module doesn't advertise, on a connection of its own. */
  querySerialNumber?(): Promise<void>
  /** For modules that send one stream of messages: gives the characteristic that brings it. */
  findStreamCharacteristics?(services: readonly Service[]): Characteristic | null
  initBleStream?(): void
  bleStreamHandler?(error: Error | null, value: Uint8Array): void
  /** Takes a whole message of the stream. */
  parseMessage?(text: string): void
  /** The last step of a connect. */
  configureDevice(services: readonly Service[]): Promise<void>
  /** The first step of a disconnect. */
  closeDevice(): Promise<void>
  beginSync(): void
  ackStoredRecord?(seqGen: number, seqNo: number): Promise<void>
  sendCommand?(text: string): Promise<void>
}

/** What an adaptor knows of its module before a connect; a simulated one has no more. */
export type PeripheralHandle = Pick<Peripheral, 'name' | 'rssi'> & Partial<Peripheral>

export interface ChannelEvents {
  state: string
  deviceScanError: Error | null
  foundDevice: { device: Device; adaptor: DeviceAdaptor }
  streaming: boolean
  adaptorPropertyChanged: { adaptor: DeviceAdaptor; change: PropertyChange }
  newStreamedRecord: { adaptor: DeviceAdaptor; record: RawData }
  newStoredRecord: { adaptor: DeviceAdaptor; record: RawData }
  /** The link was lost; a disconnect that was asked for is not reported. */
  disconnected: DeviceAdaptor
}

/** What adaptors need of the channel that made them. */
export interface AdaptorChannel extends Listenable<ChannelEvents> {
  /** Fails without a characteristic. */
  writeBytes?(bytes: Uint8Array, characteristic: Characteristic | null): Promise<void>
  /** Takes a command as text; the module is a simulated one. */
  sendSimCommand?(text: string): void
  onDeviceDisconnected(error: Error | null, adaptor: DeviceAdaptor, force?: boolean): Promise<void>
}
