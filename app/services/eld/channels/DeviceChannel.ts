import { Emitter, listen } from 'app/core/Emitter'
import { Device } from 'app/models/ModelRegistry'
import type { ChannelEvents, DeviceAdaptor, PropertyChange } from '../types'
import { EarlyRecords } from './EarlyRecords'

/** Finds ELD modules over one kind of connection, and connects to one module at a time. */
export abstract class DeviceChannel extends Emitter<ChannelEvents> {
  connectedAdaptor: DeviceAdaptor | null = null
  private stopForwarding: (() => void) | null = null
  private isStreaming = false

  abstract beginEnumeration(): void
  abstract endEnumeration(): void
  /** Resolves when the module is configured. */
  abstract connect(adaptor: DeviceAdaptor): Promise<void>
  abstract disconnect(adaptor: DeviceAdaptor, isLinkGone?: boolean): Promise<void>
  /**
   * Waits for a module whose connection was lost. Resolves when it is connected again, however long
   * that takes. `connect` then continues with this connection.
   */
  reconnect(_lost: DeviceAdaptor): Promise<ChannelEvents['foundDevice']> {
    return new Promise(() => {})
  }

  /** Cancels `reconnect`, and closes its connection unless `connect` has used it. */
  async stopReconnecting() {}

  /** Sends a raw command to the module, for developers. */
  abstract DEBUGsendCmd(text: string): Promise<void>

  /**
   * Starts forwarding records of the connected module. Earlier records are sent together with the
   * next one, when all listeners are ready.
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

  protected foundDevice(adaptor: DeviceAdaptor) {
    this.emit('foundDevice', describeModule(adaptor))
  }

  /** Forwards property changes of the connected module, and records once the stream has started. */
  protected forward(adaptor: DeviceAdaptor) {
    this.endForwarding()
    // A stream may have started just as the previous connection ended. End it, or this module's
    // adaptor would never be notified that its own stream starts.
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

  /** `place` shows in the error message which operation failed. */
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
