import { addDays, dateAt, instantAt } from 'app/core/time/days'

/** What decides the log days of a carrier. */
export interface LogDay {
  /** The time of day at which each log day begins, "HH:mm:ss". */
  startTime: string
  timezone: string
}

/** Log dates are "YYYY-MM-DD" texts, which compare in date order. */
export const LogDate = {
  offset: addDays,
  today: (carrier: LogDay) => LogDate.at(Temporal.Now.instant(), carrier),
  /** So many, the newest first. */
  latest(count: number, carrier: LogDay) {
    const today = LogDate.today(carrier)
    return Array.from({ length: count }, (_, age) => addDays(today, -age))
  },
  /** The date of the log day that holds the instant. */
  at: (time: Temporal.Instant, { startTime, timezone }: LogDay) =>
    dateAt(time, startTime, timezone),
  /** The instant at which the date's log day begins. */
  start: (date: string, { startTime, timezone }: LogDay) => instantAt(date, startTime, timezone),
}
