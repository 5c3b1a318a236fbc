import { parsePattern } from 'app/core/time/pattern'

/** A text in the field's format, or the local date and time. */
export type DateValue = string | Temporal.PlainDateTime | null | undefined

export function readDate(value: DateValue, format: string): Temporal.PlainDateTime | undefined {
  if (typeof value !== 'string') return value ?? undefined
  return parsePattern(value, format)?.toPlainDateTime()
}

/**
 * Returns the time at which an empty field's picker opens. This is now, or a time near the bound if
 * now is out of bounds.
 */
export function getEmptyStart(
  now: Temporal.PlainDateTime,
  minimum?: Temporal.PlainDateTime,
  maximum?: Temporal.PlainDateTime,
) {
  const { compare } = Temporal.PlainDateTime
  if (minimum && compare(now, minimum) < 0) return minimum
  if (!maximum || compare(now, maximum) <= 0) return now
  const yearBefore = new Temporal.PlainDateTime(maximum.year - 1, 1, 1)
  return minimum && compare(minimum, yearBefore) > 0 ? maximum : yearBefore
}
