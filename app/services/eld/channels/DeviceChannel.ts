import { Emitter, listen } from 'app/core/Emitter'
import { Device } from 'app/models/ModelRegistry'
import type { ChannelEvents, DeviceAdaptor, PropertyChange } from '../types'
import { EarlyRecords } from './EarlyRecords'

/** A way to reach ELD modules. It finds many and is connected to one at a time. */
export abstract class DeviceChannel extends Emitter<ChannelEvents> {
  connectedAdaptor: DeviceAdaptor | null = null
  private stopForwarding: (() => void) | null = null
  private isStreaming = false

  abstract beginEnumeration(): void
  abstract endEnumeration(): void
  /** Ends with the module configured. */
  abstract connect(adaptor: DeviceAdaptor): Promise<void>
  abstract disconnect(adaptor: DeviceAdaptor, isLinkGone?: boolean): Promise<void>
  /**
   * Asks for a module whose link was lost. Ends when it is linked, however long that takes, and
   * `connect` then goes on over this link.
   */
  recall(_lost: DeviceAdaptor): Promise<ChannelEvents['foundDevice']> {
    return new Promise(() => {})
  }

  /** Takes that back, and closes a link that no connect has used. */
  async endRecall() {}

  /** For developers: a command as the module understands it. */
  abstract DEBUGsendCmd(text: string): Promise<void>

  /**
   * Starts passing the records of the connected module on. What it has told before comes together with
   * the next one: by then everybody listens.
   */
  beginStream() {
    if (!this.connectedAdaptor || this.isStreaming) return
    this.isStreaming = true
    this.emit('streaming', true)
  }

  endStream() {
    if (!this.isStreaming) return
    this.emit('streaming', false)
    this.isStreaming = false
  }

  isConnectedAdaptor(adaptor: DeviceAdaptor) {
    return adaptor === this.connectedAdaptor
  }

  ackStoredRecord(seqGen: number, seqNo: number) {
    return this.getConnectedAdaptor(4).ackStoredRecord?.(seqGen, seqNo)
  }

  /** Announces a module. */
  protected foundDevice(adaptor: DeviceAdaptor) {
    this.emit('foundDevice', describeModule(adaptor))
  }

  /** Passes on what the connected module tells of itself, and its records once they are wanted. */
  protected forward(adaptor: DeviceAdaptor) {
    this.endForwarding()
    // One that began just as the last link ended would keep this module from hearing of its own.
    this.endStream()
    const early = new EarlyRecords()
    const stops = [
      listen(adaptor, 'propertyChanged', change => this.onPropertyChanged(change)),
      listen(adaptor, 'newStreamedBleRecord', streamed => {
        if (!this.isStreaming) return early.add(streamed)
        for (const record of [...early.take(), streamed])
          this.emit('newStreamedRecord', { adaptor, record })
      }),
      listen(adaptor, 'newStoredBleRecord', record => {
        if (this.isStreaming) this.emit('newStoredRecord', { adaptor, record })
      }),
    ]
    this.stopForwarding = () => {
      for (const stop of stops) stop()
    }
  }

  protected endForwarding() {
    this.stopForwarding?.()
    this.stopForwarding = null
  }

  protected onPropertyChanged(change: PropertyChange) {
    const adaptor = this.connectedAdaptor
    if (adaptor) this.emit('adaptorPropertyChanged', { adaptor, change })
  }

  /** `place` tells in the log which operation found no module. */
  protected getConnectedAdaptor(place?: number): DeviceAdaptor {
    if (this.connectedAdaptor) return this.connectedAdaptor
    throw new Error(place ? `device not connected ${place}` : 'device not connected')
  }
}

export function describeModule(adaptor: DeviceAdaptor) {
  const { productName, serialNumber, displayName, channelId, rssi } = adaptor
  const device = new Device({ productName, serialNumber, displayName, channelId, rssi })
  return { device, adaptor }
}
