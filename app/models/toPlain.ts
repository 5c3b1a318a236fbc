import { formatInstant } from 'app/core/time/instant'
import { Model } from './RecordBase'

/** Converts a value of any kind to plain data, including instants and records. */
export function toPlain(value: unknown) {
  if (value instanceof Temporal.Instant) return formatInstant(value)
  return Model.isInstance(value) ? Model.serialize(value) : value
}
