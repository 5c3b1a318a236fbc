import { Model } from './RecordBase'

/** The same value, instant or record; two absent values are the same too. */
export function recordEquals(a: unknown, b: unknown): boolean {
  if (a === b || ((a ?? null) === null && (b ?? null) === null)) return true
  // Stored times end with the millisecond, while the clock of a browser may tell more.
  if (a instanceof Temporal.Instant && b instanceof Temporal.Instant) {
    return a.epochMilliseconds === b.epochMilliseconds
  }
  return Model.isInstance(a) && a.equals(b)
}

// Measured values count as the same when they are less than this apart: miles, hours, degrees.
recordEquals.mileage = within(0.1)
recordEquals.engineHours = within(0.01)
recordEquals.latitude = within(0.00001)
recordEquals.longitude = within(0.00001)

function within(tolerance: number) {
  // 10.1 − 10 is a little less than 0.1.
  const limit = tolerance * (1 - 1e-6)
  return (a: unknown, b: unknown) =>
    recordEquals(a, b) ||
    (typeof a === 'number' && typeof b === 'number' && Math.abs(a - b) < limit)
}
