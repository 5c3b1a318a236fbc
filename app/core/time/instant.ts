const UTC_WITH_MILLISECONDS = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/

/** The form in which instants are stored and sent: UTC with milliseconds. */
export function formatInstant(instant: Temporal.Instant): string {
  return new Date(instant.epochMilliseconds).toISOString()
}

export function parseInstant(text: string): Temporal.Instant {
  // Our own form is the common case, and the engine reads it ten times faster than Temporal.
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
