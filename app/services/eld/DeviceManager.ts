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

/** The one door to the ELD modules, whichever way they are reached. A module goes by its `uid`. */
export class DeviceManager extends Emitter<DeviceEvents> {
  private readonly channels: Partial<Channels> = {}
  private readonly devices = new Map<string, Entry>()
  /** The modules that are being connected. */
  private readonly pending = new Set<string>()
  /** The one whose link was lost last. */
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

  /** Forgets all modules but those that are connected or about to be. */
  endEnumeration() {
    for (const channel of Object.values(this.channels)) channel.endEnumeration()
    for (const [uid, entry] of this.devices) if (!this.isInUse(uid, entry)) this.devices.delete(uid)
  }

  getAdaptor({ uid }: Device) {
    return this.devices.get(uid)?.adaptor ?? null
  }

  /** Gives the module with what it told meanwhile; null for one that is not known. */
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
   * Has the phone link a lost module as soon as it is near, also in the background, where a scan finds
   * nothing. Gives the module, which `connect` then reaches over this link.
   */
  async recall({ uid }: Device): Promise<Device> {
    const { lost } = this
    assert(lost?.inst.uid === uid, 'the module is no longer known')
    const { channel } = lost
    const { device, adaptor } = await channel.recall(lost.adaptor)
    this.devices.set(uid, { inst: device, adaptor, channel })
    return device
  }

  /** Takes the request back, and closes a link that no connect has used. */
  async endRecall() {
    await this.lost?.channel.endRecall()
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

  /** Asking can make the module look for more records. */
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
      // With a new adaptor the records of the live one, and its loss, would go unheard.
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
