import { toInstant } from 'app/core/time/instant'

/** Reads the value of a characteristic. Numbers start with their lowest byte. */
export type Decoder<T> = (bytes: Uint8Array) => T

export interface GpsFix {
  time: Temporal.Instant
  latitude: number
  longitude: number
  speed: number
  heading: number
  HDOP: number
  numSats: number
  lock: number
}

export const timedec: Decoder<Temporal.Instant> = bytes =>
  toInstant(toView(bytes).getUint32(0, true) * 1000)

/** Decodes the standard date and time of Bluetooth. The module's clock is set to UTC. */
export const gatttimedec: Decoder<Temporal.Instant> = bytes => {
  const view = toView(bytes)
  const [month, day, hour, minute, second] = [2, 3, 4, 5, 6].map(index => view.getUint8(index))
  return new Temporal.PlainDateTime(view.getUint16(0, true), month, day, hour, minute, second)
    .toZonedDateTime('UTC')
    .toInstant()
}

interface IntegerForm {
  /** How many bytes belong to the number. By default, all of them do. */
  length?: number
  /** True if the last byte is a flag. */
  updateFlag?: boolean
  /** How many of the module's units make one of ours. */
  perUnit?: number
}

export const intdec =
  ({ length, updateFlag = false, perUnit = 1 }: IntegerForm = {}): Decoder<number> =>
  bytes => {
    const count = (length ?? bytes.length) - (updateFlag ? 1 : 0)
    if (count < 1 || count > 6 || count > bytes.length)
      throw new Error(`no number in ${bytes.length} bytes`)
    const digits = bytes.slice(0, count)
    return digits.reduceRight((higher, byte) => higher * 256 + byte, 0) / perUnit
  }

export const gpsdec: Decoder<GpsFix> = bytes => {
  const view = toView(bytes)
  return {
    time: timedec(bytes),
    latitude: view.getInt32(4, true) / 1_000_000,
    longitude: view.getInt32(8, true) / 1_000_000,
    speed: view.getUint8(12),
    heading: view.getInt16(13, true) / 10,
    HDOP: view.getInt16(15, true) / 10,
    numSats: view.getUint8(17),
    lock: view.getUint8(18),
  }
}

export const booldec: Decoder<boolean> = bytes => toView(bytes).getUint8(0) !== 0

/** Decodes to null if the value isn't listed, because newer modules may have more values. */
export const enumdec =
  <T extends string>(...values: T[]): Decoder<T | null> =>
  bytes =>
    values[toView(bytes).getUint8(0)] ?? null

export const stringdec: Decoder<string> = bytes => String.fromCharCode(...bytes).split('\0')[0]

/** Reading past the end throws an error, so a truncated value counts as missing. */
const toView = ({ buffer, byteOffset, length }: Uint8Array) =>
  new DataView(buffer, byteOffset, length)
