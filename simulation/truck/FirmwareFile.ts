/** A firmware file that is being sent to a module. */
export class FirmwareFile {
  readonly bytes: Uint8Array
  private length = 0
  private packetCount = 0

  constructor(
    size: number,
    readonly type: string,
  ) {
    this.bytes = new Uint8Array(size)
  }

  /** Adds a packet. Returns the module's status once the file is complete or has failed. */
  add(packet: Uint8Array) {
    const [header] = packet
    const data = packet.subarray(1, 1 + (header & 31))
    if (((header >> 5) & 3) !== this.packetCount % 4) return sequenceError
    if (this.length + data.length > this.bytes.length) return sizeMismatch
    this.bytes.set(data, this.length)
    this.length += data.length
    this.packetCount++
    const isLast = header >= 128
    if (!isLast) return null
    return this.length === this.bytes.length ? success : sizeMismatch
  }
}

const success = '0'
const sequenceError = '7'
const sizeMismatch = '9'
