import { addDays, dateAt, instantAt } from 'app/core/time/days'

/** What decides the log days of a carrier. */
export interface LogDay {
  /** The time of day at which each log day begins, "HH:mm:ss". */
  startTime: string | null
  timezone: string | null
}

/** Log dates are "YYYY-MM-DD" texts, which compare in date order. */
export const LogDate = {
  offset: addDays,
  today: (carrier: LogDay) => LogDate.at(Temporal.Now.instant(), carrier),
  /** The date of the log day that holds the instant. */
  at: (time: Temporal.Instant, { startTime, timezone }: LogDay) =>
    dateAt(time, startTime ?? MIDNIGHT, zoneOf(timezone)),
  /** The instant at which the date's log day begins. */
  start: (date: string, { startTime, timezone }: LogDay) =>
    instantAt(date, startTime ?? MIDNIGHT, zoneOf(timezone)),
}

const MIDNIGHT = '00:00:00'

function zoneOf(timezone: string | null) {
  if (!timezone) throw new Error('the carrier has no time zone')
  return timezone
}
