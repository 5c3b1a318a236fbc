const DAY_MS = 86_400_000

const instants = new Map<string, Temporal.Instant>()

/**
 * Returns the instant of a date ("YYYY-MM-DD") and time of day in a zone. A time that the clocks
 * skip is moved forward by the length of the skip. Results are cached, because calculating with
 * zones is slow.
 */
export function instantAt(date: string, timeOfDay: string, zone: string): Temporal.Instant {
  const text = `${date}T${timeOfDay}[${zone}]`
  let instant = instants.get(text)
  if (!instant) {
    instant = Temporal.ZonedDateTime.from(text).toInstant()
    instants.set(text, instant)
  }
  return instant
}

/**
 * Returns the date of the day that contains the instant. A day lasts from `startOfDay` to the same
 * time on the next date.
 */
export function dateAt(instant: Temporal.Instant, startOfDay: string, zone: string): string {
  const time = instant.epochMilliseconds
  const startOf = (date: string) => instantAt(date, startOfDay, zone).epochMilliseconds
  // No zone differs from UTC by more than a day.
  let date = addDays(formatDate(time), 1)
  while (startOf(date) > time) date = addDays(date, -1)
  return date
}

export function addDays(date: string, days: number): string {
  return formatDate(Date.parse(date) + days * DAY_MS)
}

export function isDate(value: unknown): value is string {
  const time = typeof value === 'string' ? Date.parse(value) : Number.NaN
  return !Number.isNaN(time) && formatDate(time) === value
}

function formatDate(time: number): string {
  return new Date(time).toISOString().slice(0, 10)
}
