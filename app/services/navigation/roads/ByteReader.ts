const decoder = new TextDecoder()
export const decodeText = (bytes: Uint8Array) => decoder.decode(bytes)

/** Reads what `tools/roads/makeRoads.mjs` writes. */
export class ByteReader {
  constructor(
    private readonly bytes: Uint8Array,
    public offset = 0,
  ) {}

  /**
   * Reads an unsigned integer with seven bits per byte. The highest bit is set if more bytes
   * follow.
   */
  read() {
    const { bytes } = this
    let byte = bytes[this.offset++]
    let value = byte & 127
    for (let shift = 7; byte > 127; shift += 7) {
      byte = bytes[this.offset++]
      value |= (byte & 127) << shift
    }
    return value
  }

  readSigned() {
    const value = this.read()
    return value & 1 ? -((value + 1) >> 1) : value >> 1
  }

  /** Fills a part of a column. Calls no function, because that is slow on the phones' engine. */
  fill(column: Column, start: number, end: number) {
    const { bytes } = this
    let { offset } = this
    for (let index = start; index < end; index++) {
      let byte = bytes[offset++]
      let value = byte & 127
      for (let shift = 7; byte > 127; shift += 7) {
        byte = bytes[offset++]
        value |= (byte & 127) << shift
      }
      column[index] = value
    }
    this.offset = offset
  }

  readText() {
    return decodeText(this.take(this.read()))
  }

  take(length: number) {
    const start = this.offset
    this.offset += length
    return this.bytes.subarray(start, this.offset)
  }
}

export type Column = Int32Array | Uint32Array | Uint16Array
