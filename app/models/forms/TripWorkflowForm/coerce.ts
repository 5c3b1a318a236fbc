import { parsePattern } from 'app/core/time/pattern'
import { getPhoneZone } from 'app/core/time/zone'
import { toPlainNumber } from 'app/core/toPlainNumber'
import { PickedPhoto } from '../PickedPhoto'

const TRUE = ['true', 't', 'yes', 'y', 'on', '1']
const FALSE = ['false', 'f', 'no', 'n', 'off', '0']

const conversions: Record<string, (value: NonNullable<unknown>) => unknown> = {
  bool: readFlag,
  text: String,
  int: value => readNumber(value, Math.trunc),
  float: value => readNumber(value),
  date: String,
  time: String,
  datetime: readInstant,
  file: value => (value instanceof PickedPhoto ? value : null),
  object_ref: value => (typeof value === 'object' ? value : null),
}

/** Converts a value to the type of a field. Returns null if that isn't possible. */
export function coerce(value: unknown, type: string): unknown {
  return value == null ? null : (conversions[type]?.(value) ?? null)
}

/** Removes "$" and the commas between thousands from a typed number. Returns other answers as is. */
export const cleanAnswer = (answer: unknown, type: string) =>
  typeof answer === 'string' && (type === 'int' || type === 'float')
    ? toPlainNumber(answer)
    : answer

export function readFlag(value: unknown): boolean | null {
  if (typeof value !== 'string') return Boolean(value)
  const word = value.toLowerCase()
  return TRUE.includes(word) || (FALSE.includes(word) ? false : null)
}

export function readNumber(value: unknown, round = (number: number) => number): number | null {
  const number = Number.parseFloat(String(value))
  return Number.isFinite(number) ? round(number) : null
}

/** Reads a time. Without an offset, it is in the phone's time zone. */
function readInstant(value: unknown): Temporal.Instant | null {
  if (value instanceof Temporal.Instant) return value
  const time = parsePattern(String(value), 'YYYY-MM-DD HH:mm:ssZ', getPhoneZone())
  return time?.toInstant() ?? null
}
