/**
 * Imitates the parts of Node's Buffer listed here on top of Uint8Array. Two tables, keyed by
 * encoding, turn text into bytes and back, and the methods share them. Searches convert both sides
 * to text with one character per byte, so that a position in the text is also a position in the
 * bytes.
 */
export type Encoding = 'utf8' | 'latin1' | 'base64' | 'hex'

/**
 * Codes above 255 keep only their low byte: "€" is 8364 and becomes 172.
 */
const latin1 = (text: string) => Uint8Array.from(text, character => character.charCodeAt(0))
const toBinary = (bytes: Uint8Array) => {
  let text = ''
  // The spread passes every byte as an argument, and engines limit how many a call can take.
  for (let i = 0; i < bytes.length; i += 4096) {
    text += String.fromCharCode(...bytes.subarray(i, i + 4096))
  }
  return text
}
const readers: Record<Encoding, (text: string) => Uint8Array> = {
  utf8: text => new TextEncoder().encode(text),
  latin1,
  base64: text => latin1(atob(text)),
  // Digits are read in pairs and an odd last one is dropped: "abc" gives the single byte 171.
  // Empty text has no match and gives no bytes.
  hex: text => Uint8Array.from(text.match(/../g) ?? [], pair => Number.parseInt(pair, 16)),
}
const writers: Record<Encoding, (bytes: Uint8Array) => string> = {
  utf8: bytes => new TextDecoder().decode(bytes),
  latin1: toBinary,
  base64: bytes => btoa(toBinary(bytes)),
  hex: bytes => Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join(''),
}
const toBytes = (content: string | Uint8Array) =>
  typeof content === 'string' ? readers.utf8(content) : content

// The type leaves out the static functions, because the `from` of a buffer takes other arguments.
const Bytes = Uint8Array as new (
  content: number | ArrayBufferLike,
  offset?: number,
  length?: number,
) => Uint8Array<ArrayBuffer>

/**
 * Has no constructor of its own, because inherited methods such as subarray create their results
 * with Uint8Array's arguments.
 */
export class Buffer extends Bytes {
  static from(content: string | ArrayBuffer | ArrayLike<number>, encoding: Encoding = 'utf8') {
    // An ArrayBuffer is shared with the new buffer, while an array or another Uint8Array is
    // copied.
    const bytes = typeof content === 'string' ? readers[encoding](content) : new Uint8Array(content)
    // The offset and length are needed because the bytes may be only a section of a larger
    // ArrayBuffer.
    return new Buffer(bytes.buffer, bytes.byteOffset, bytes.length)
  }

  static alloc(size: number, filling: string | number = 0) {
    return new Buffer(size).fill(filling)
  }

  static concat(parts: readonly Uint8Array[]) {
    const all = new Buffer(parts.reduce((size, part) => size + part.length, 0))
    let place = 0
    for (const part of parts) {
      all.set(part, place)
      place += part.length
    }
    return all
  }

  static compare(a: Uint8Array, b: Uint8Array) {
    return a.toString() < b.toString() ? -1 : Number(a.toString() > b.toString())
  }

  toString(encoding: Encoding = 'utf8') {
    return writers[encoding](this)
  }

  /**
   * Text is searched as UTF-8 and the result counts bytes: "b" in "aéb" is found at 3, because "é"
   * takes two bytes.
   */
  indexOf(what: number | string | Uint8Array, from?: number) {
    if (typeof what === 'number') return super.indexOf(what, from)
    return toBinary(this).indexOf(toBinary(toBytes(what)), from)
  }

  lastIndexOf(what: number | string | Uint8Array) {
    if (typeof what === 'number') return super.lastIndexOf(what)
    return toBinary(this).lastIndexOf(toBinary(toBytes(what)))
  }

  includes(what: number | string | Uint8Array) {
    return this.indexOf(what) >= 0
  }

  fill(what: string | number, ...range: number[]) {
    return super.fill(typeof what === 'string' ? what.charCodeAt(0) : what, ...range)
  }

  /**
   * Returns the number of bytes, not characters, so "é" gives 2. Bytes that don't fit make `set`
   * throw a RangeError.
   */
  write(text: string, place = 0, encoding: Encoding = 'utf8') {
    const bytes = readers[encoding](text)
    this.set(bytes, place)
    return bytes.length
  }

  equals(other: Uint8Array) {
    return Buffer.compare(this, other) === 0
  }
}
