import { addDays, dateAt, instantAt } from 'app/core/time/days'

/** The carrier's settings that determine its log days. */
export interface LogDay {
  /** The time of day at which each log day starts, "HH:mm:ss". */
  startTime: string
  timezone: string
}

/** Log dates are "YYYY-MM-DD" strings, so comparing them as text gives their order. */
export const LogDate = {
  offset: addDays,
  today: (carrier: LogDay) => LogDate.at(Temporal.Now.instant(), carrier),
  /** Returns the dates of the latest log days, starting with today. */
  latest(count: number, carrier: LogDay) {
    const today = LogDate.today(carrier)
    return Array.from({ length: count }, (_, age) => addDays(today, -age))
  },
  /** Returns the date of the log day that includes the instant. */
  at: (time: Temporal.Instant, { startTime, timezone }: LogDay) =>
    dateAt(time, startTime, timezone),
  /** Returns the instant at which the date's log day starts. */
  start: (date: string, { startTime, timezone }: LogDay) => instantAt(date, startTime, timezone),
}
