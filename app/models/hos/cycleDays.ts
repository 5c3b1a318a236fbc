import { LogDate, type LogDay } from '../log/LogDate'
import type { Span } from './dutyPeriods'

export interface CycleDay extends Span {
  date: string
}

/** Returns the log days of the cycle that ends on the day of the given time. */
export function getCycleDays(cycleDays: number, time: Temporal.Instant, carrier: LogDay) {
  const today = LogDate.at(time, carrier)
  const startOf = (date: string) => LogDate.start(date, carrier).epochMilliseconds
  const days: CycleDay[] = []
  let end = startOf(LogDate.offset(today, 1))
  for (let index = 0; index < cycleDays; index++) {
    const date = LogDate.offset(today, -index)
    const start = startOf(date)
    days.unshift({ date, start, end })
    end = start
  }
  return days
}
