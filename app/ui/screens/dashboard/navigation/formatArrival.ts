import { formatPattern } from 'app/core/time/pattern'

/** Returns the local time of arrival, with the date if it isn't today. */
export function formatArrival(now: number, seconds: number, timezone: string) {
  const start = Temporal.Instant.fromEpochMilliseconds(now).toZonedDateTimeISO(timezone)
  const end = start.add({ seconds: Math.round(seconds) })
  const isToday = start.toPlainDate().equals(end.toPlainDate())
  return formatPattern(end, isToday ? 'h:mma' : 'M/D h:mma')
}
