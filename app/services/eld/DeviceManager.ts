import { assert } from 'app/core/assert'
import { Emitter } from 'app/core/Emitter'
import type { Device, RawData } from 'app/models/ModelRegistry'
import type { BleChannel } from './channels/BleChannel'
import type { DeviceChannel } from './channels/DeviceChannel'
import type { SimChannel } from './channels/SimChannel'
import type { ChannelEvents, DeviceAdaptor, PropertyChange } from './types'

export interface DeviceEvents {
  foundDevice: Device
  newStreamedRecord: RawData
  newStoredRecord: RawData
  disconnected: Device
  adaptorPropertyChanged: { device: Device; change: PropertyChange }
  bleState: string
  bleDeviceScanError: Error | null
}

interface Channels {
  ble: BleChannel
  sim: SimChannel
}

interface Entry {
  inst: Device
  readonly adaptor: DeviceAdaptor
  readonly channel: DeviceChannel
}

/** The app's only access to ELD modules, over all channels. Identifies a module by its `uid`. */
export class DeviceManager extends Emitter<DeviceEvents> {
  private readonly channels: Partial<Channels> = {}
  private readonly devices = new Map<string, Entry>()
  /** The uids of modules that are being connected. */
  private readonly pending = new Set<string>()
  /** The module whose connection was lost most recently. */
  private lost: Entry | null = null

  addChannel<Name extends keyof Channels>(name: Name, channel: Channels[Name]) {
    this.channels[name] = channel
    channel.addListener('foundDevice', found => this.register(channel, found))
    channel.addListener('adaptorPropertyChanged', ({ adaptor, change }) =>
      this.changeProperty(adaptor, change),
    )
    channel.addListener('newStreamedRecord', ({ adaptor, record }) => {
      if (this.findEntry(adaptor)) this.emit('newStreamedRecord', record)
    })
    channel.addListener('newStoredRecord', ({ adaptor, record }) => {
      if (this.findEntry(adaptor)) this.emit('newStoredRecord', record)
    })
    channel.addListener('disconnected', adaptor => {
      const entry = this.findEntry(adaptor)
      if (!entry) return
      this.lost = entry
      this.emit('disconnected', entry.inst)
    })
    if (name !== 'ble') return
    channel.addListener('state', state => this.emit('bleState', state))
    channel.addListener('deviceScanError', error => this.emit('bleDeviceScanError', error))
  }

  getChannel<Name extends keyof Channels>(name: Name) {
    return this.channels[name]
  }

  beginEnumeration() {
    for (const channel of Object.values(this.channels)) channel.beginEnumeration()
  }

  /** Stops searching, and forgets all modules that are neither connected nor being connected. */
  endEnumeration() {
    for (const channel of Object.values(this.channels)) channel.endEnumeration()
    for (const [uid, entry] of this.devices) if (!this.isInUse(uid, entry)) this.devices.delete(uid)
  }

  getAdaptor({ uid }: Device) {
    return this.devices.get(uid)?.adaptor ?? null
  }

  /** Returns the connected module with the properties it has reported, or null if it's unknown. */
  async connect({ uid }: Device): Promise<Device | null> {
    const entry = this.devices.get(uid)
    if (!entry) return null
    this.pending.add(uid)
    try {
      await entry.channel.connect(entry.adaptor)
    } finally {
      this.pending.delete(uid)
    }
    return entry.inst
  }

  /**
   * Makes the phone connect to a lost module as soon as it is in range. This works in the
   * background, too, where a scan finds nothing. Returns the module, and `connect` then uses this
   * connection.
   */
  async reconnect({ uid }: Device): Promise<Device> {
    const { lost } = this
    assert(lost?.inst.uid === uid, 'the module is no longer known')
    const { channel } = lost
    const { device, adaptor } = await channel.reconnect(lost.adaptor)
    this.devices.set(uid, { inst: device, adaptor, channel })
    return device
  }

  /** Cancels the request of `reconnect`, and closes its connection unless `connect` has used it. */
  async stopReconnecting() {
    await this.lost?.channel.stopReconnecting()
  }

  async disconnect({ uid }: Device) {
    const entry = this.devices.get(uid)
    await entry?.channel.disconnect(entry.adaptor)
  }

  beginStream({ uid }: Device) {
    this.devices.get(uid)?.channel.beginStream()
  }

  endStream({ uid }: Device) {
    this.devices.get(uid)?.channel.endStream()
  }

  beginSync({ uid }: Device) {
    this.devices.get(uid)?.adaptor.beginSync()
  }

  /** Returns true while stored records are transferred. Calling this can request more of them. */
  getIsSyncing({ uid }: Device) {
    return this.devices.get(uid)?.adaptor.isSyncing ?? false
  }

  async ackStoredRecord({ uid }: Device, seqGen: number, seqNo: number) {
    await this.devices.get(uid)?.channel.ackStoredRecord(seqGen, seqNo)
  }

  async DEBUGsendCmd({ uid }: Device, text: string) {
    await this.devices.get(uid)?.channel.DEBUGsendCmd(text)
  }

  private register(channel: DeviceChannel, { device, adaptor }: ChannelEvents['foundDevice']) {
    const { uid, rssi } = device
    const known = this.devices.get(uid)
    if (known && this.isInUse(uid, known)) {
      // Keep the old adaptor. Records and the loss of its connection would be ignored if a new one
      // replaced it.
      known.inst = known.inst.clone({ rssi })
      this.emit('foundDevice', known.inst)
      return
    }
    this.devices.set(uid, { inst: device, adaptor, channel })
    this.emit('foundDevice', device)
  }

  private changeProperty(adaptor: DeviceAdaptor, change: PropertyChange) {
    const entry = this.findEntry(adaptor)
    if (!entry) return
    entry.inst = entry.inst.clone({ [change.name]: change.value })
    this.emit('adaptorPropertyChanged', { device: entry.inst, change })
  }

  private isInUse(uid: string, { channel, adaptor }: Entry) {
    return this.pending.has(uid) || channel.isConnectedAdaptor(adaptor)
  }

  private findEntry(adaptor: DeviceAdaptor) {
    return [...this.devices.values()].find(entry => entry.adaptor === adaptor)
  }
}
