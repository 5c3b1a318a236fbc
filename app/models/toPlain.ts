import { formatInstant } from 'app/core/time/instant'
import { Model } from './RecordBase'

/** Writes a value of any kind, which may be an instant or a record, to plain data. */
export function toPlain(value: unknown) {
  if (value instanceof Temporal.Instant) return formatInstant(value)
  return Model.isInstance(value) ? Model.serialize(value) : value
}
