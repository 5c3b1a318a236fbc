/** The miles or engine hours of a vehicle: since its engine started, and since it was built. */
interface Reading {
  trip: number | null
  total: number | null
}

/**
 * Returns the first and the last reading of a log, from its initial reading and those of its
 * events. If one of the two counts is missing, it increases along with the other.
 */
export function readMeter(start: Reading, readings: readonly Reading[]) {
  const initial: Reading = {
    trip: lowest([start, ...readings].map(reading => reading.trip)),
    // Modules report 0 until they hear from the engine.
    total: lowest([start, ...readings].map(reading => reading.total || null)),
  }
  const current = { ...initial }
  for (const { trip, total } of readings) {
    if (trip !== null && current.trip !== null && trip > current.trip) {
      if (current.total !== null) current.total += trip - current.trip
      current.trip = trip
    }
    if (total && initial.total !== null && total > initial.total) {
      current.total = total
      if (initial.trip !== null) current.trip = initial.trip + total - initial.total
    }
  }
  return { initial, current }
}

function lowest(values: readonly (number | null)[]) {
  const known = values.filter(value => value !== null)
  return known.length > 0 ? Math.min(...known) : null
}
