import { assert } from 'app/core/assert'
import type { Characteristic, Service } from 'app/platform/bluetooth/types'
import type { AdaptorChannel } from '../../types'
import { MessageBuffer } from './MessageBuffer'

const packetLength = 20

/** Sends commands and firmware files to a module in packets, and assembles its messages. */
export class BleStream {
  private readonly buffer = new MessageBuffer()
  private controlWrite: Characteristic | null = null
  private transferWrite: Characteristic | null = null
  private lastWrite = Promise.resolve()

  constructor(private readonly channel: AdaptorChannel) {}

  findCharacteristics(services: readonly Service[]) {
    const found = services.find(({ id }) => id.startsWith('6e400001'))?.characteristics ?? []
    const find = (start: string) => found.find(({ id }) => id.startsWith(start)) ?? null
    this.controlWrite = find('6e400002')
    this.transferWrite = find('6e400004')
    return find('6e400003')
  }

  forgetCharacteristics() {
    this.controlWrite = this.transferWrite = null
  }

  clear() {
    this.buffer.clear()
  }

  /** Returns the message that the bytes complete, or null if it is still incomplete. */
  receive(bytes: Uint8Array) {
    return this.buffer.add(bytes)
  }

  /** Sends a command as soon as the previous one is written, because their packets must not mix. */
  send(command: string): Promise<void> {
    const bytes = Uint8Array.from(`$${command}\r`, letter => letter.charCodeAt(0))
    const writing = this.lastWrite.then(async () => {
      for (let start = 0; start < bytes.length; start += packetLength)
        await this.write(bytes.slice(start, start + packetLength), this.controlWrite)
    })
    this.lastWrite = writing.catch(() => {})
    return writing
  }

  async sendFileData(packet: Uint8Array) {
    assert(packet.length <= packetLength, 'byteArray too long')
    assert(this.transferWrite, 'lost connection')
    await this.write(packet, this.transferWrite)
  }

  private async write(packet: Uint8Array, characteristic: Characteristic | null) {
    await this.channel.writeBytes?.(packet, characteristic)
  }
}
