import { Model } from './RecordBase'

/** Returns true if both are the same value, instant or record. Null equals undefined. */
export function recordEquals(a: unknown, b: unknown): boolean {
  if (a === b || ((a ?? null) === null && (b ?? null) === null)) return true
  // Times are stored in milliseconds, but a browser's clock can be more precise.
  if (a instanceof Temporal.Instant && b instanceof Temporal.Instant) {
    return a.epochMilliseconds === b.epochMilliseconds
  }
  return Model.isInstance(a) && a.equals(b)
}

// Measured values count as equal if they differ by less than this (in miles, hours or degrees).
recordEquals.mileage = within(0.1)
recordEquals.engineHours = within(0.01)
recordEquals.latitude = within(0.00001)
recordEquals.longitude = within(0.00001)

function within(tolerance: number) {
  // As floating-point numbers, 10.1 − 10 is slightly less than 0.1.
  const limit = tolerance * (1 - 1e-6)
  return (a: unknown, b: unknown) =>
    recordEquals(a, b) ||
    (typeof a === 'number' && typeof b === 'number' && Math.abs(a - b) < limit)
}
