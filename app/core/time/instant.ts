// Only matches days that exist in every year, because the engine turns an invalid day into a later
// date.
const DAY =
  /(?:0[1-9]|1[0-2])-(?:0[1-9]|1\d|2[0-8])|(?:0[13-9]|1[0-2])-(?:29|30)|(?:0[13578]|1[02])-31/
const TIME_OF_DAY = /(?:[01]\d|2[0-3]):[0-5]\d:[0-5]\d\.\d{3}/
const UTC_WITH_MILLISECONDS = new RegExp(`^\\d{4}-(?:${DAY.source})T${TIME_OF_DAY.source}Z$`)

/** Formats an instant the way it is stored and sent: in UTC with milliseconds. */
export function formatInstant(instant: Temporal.Instant): string {
  return new Date(instant.epochMilliseconds).toISOString()
}

export function parseInstant(text: string): Temporal.Instant {
  // Most texts have our own format, which the engine reads ten times faster than Temporal.
  return UTC_WITH_MILLISECONDS.test(text)
    ? toInstant(Date.parse(text))
    : Temporal.Instant.from(text)
}

export function toInstant(epochMilliseconds: number): Temporal.Instant {
  return Temporal.Instant.fromEpochMilliseconds(epochMilliseconds)
}

export function isBefore(a: Temporal.Instant, b: Temporal.Instant): boolean {
  return a.epochMilliseconds < b.epochMilliseconds
}

export function isSameMinute(a: Temporal.Instant, b: Temporal.Instant): boolean {
  return Math.floor(a.epochMilliseconds / 60_000) === Math.floor(b.epochMilliseconds / 60_000)
}
