import { deepEqual } from 'app/core/deepEqual'
import { fitsInt } from 'app/core/fitsInt'
import { isDate } from 'app/core/time/days'
import { formatInstant, parseInstant } from 'app/core/time/instant'
import { isTimeOfDay, isTimeZone } from 'app/core/time/zone'

export type Conversion = (value: never) => unknown

/** How the values of a field type are written, read and compared. They are never null. */
export interface Codec {
  /**
   * Convert to and from plain data, as sent to the backend. Left out if values are already plain.
   */
  write?: Conversion
  read?: Conversion
  /** Convert plain data to and from a database column. Left out if both are the same. */
  writeColumn?: Conversion
  readColumn?: Conversion
  equals: (a: never, b: never) => boolean
  /**
   * Returns true if plain data is valid for this type. Left out if `read` throws for invalid data.
   */
  accepts?: (data: unknown) => boolean
}

/** For lists, maps and objects, which database columns hold as JSON text. */
export const asText = { writeColumn: JSON.stringify, readColumn: JSON.parse }

export const scalar: Codec = { equals: Object.is }

/** Reads numbers as text and other data as null, so that code can safely show and compare texts. */
export const text: Codec = {
  accepts: data => typeof data === 'string',
  read: readText,
  equals: Object.is,
}

export const date: Codec = { ...text, accepts: isDate, readColumn: readDate }

const isNumberOrText = (data: unknown) => typeof data === 'number' || typeof data === 'string'

export const numberOrText: Codec = {
  accepts: isNumberOrText,
  read: data => (isNumberOrText(data) ? data : null),
  equals: Object.is,
}

// Invalid time zones and times count as missing, no matter where the data comes from.
export const timeZone: Codec = { ...text, read: data => (isTimeZone(data) ? data : null) }
export const timeOfDay: Codec = { ...text, read: data => (isTimeOfDay(data) ? data : null) }

/** Throws for anything else, because it would corrupt the sums that the record is part of. */
export const number: Codec = { read: readNumber, equals: Object.is }
/** Integers over 32 bits count as missing, because the backend rejects all data sent with one. */
export const integer: Codec = {
  read: data => (fitsInt(readNumber(data)) ? data : null),
  equals: Object.is,
}

export const boolean: Codec = {
  accepts: data => typeof data === 'boolean',
  writeColumn: (value: boolean) => (value ? 1 : 0),
  readColumn: Boolean,
  equals: Object.is,
}

export const instant: Codec = {
  write: formatInstant,
  read: parseInstant,
  equals: (a: Temporal.Instant, b: Temporal.Instant) => a.epochMilliseconds === b.epochMilliseconds,
}

export const plainObject: Codec = { ...asText, equals: deepEqual }

export const transient: Codec = { equals: () => true }

export function listOf(element: Codec): Codec {
  const { accepts = () => true } = element
  return {
    accepts: data => Array.isArray(data) && data.every(item => accepts(item)),
    write: element.write && ((list: never[]) => list.map(value => element.write!(value))),
    read: (data: unknown) => {
      if (!Array.isArray(data)) throw new Error('not a list')
      return element.read ? data.map(item => element.read!(item as never)) : data
    },
    ...asText,
    equals: (a: never[], b: never[]) =>
      a === b ||
      (a.length === b.length && a.every((value, index) => isSameValue(element, value, b[index]))),
  }
}

/** Maps have text keys, so that they can be written as plain objects. */
export function mapOf(value: Codec): Codec {
  return {
    write: (map: Map<string, never>) =>
      Object.fromEntries(Array.from(map, ([key, item]) => [key, convert(value.write, item)])),
    read: (data: Record<string, unknown>) =>
      new Map(Object.entries(data).map(([key, item]) => [key, convert(value.read, item)])),
    ...asText,
    equals: (a: Map<string, never>, b: Map<string, never>) =>
      a.size === b.size &&
      Array.from(a).every(([key, item]) => b.has(key) && isSameValue(value, item, b.get(key))),
  }
}

function readText(data: unknown) {
  if (typeof data === 'number') return String(data)
  return typeof data === 'string' ? data : null
}

function readDate(value: unknown) {
  if (!isDate(value)) throw new Error(`${JSON.stringify(value)} is no date`)
  return value
}

function readNumber(value: unknown) {
  if (!Number.isFinite(value)) throw new Error(`${JSON.stringify(value)} is no number`)
  return value as number
}

/** Converts a value, or returns null if there is none. */
export function convert(conversion: Conversion | undefined, value: unknown): unknown {
  if (value == null) return null
  return conversion ? conversion(value as never) : value
}

export function isSameValue(codec: Codec, a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true
  if (a == null || b == null) return a == null && b == null
  return codec.equals(a as never, b as never)
}
