import { getLogger } from 'app/core/logging'
import { addDays, instantAt, isDate } from 'app/core/time/days'

const logger = getLogger('app.models.log.dailyLogUtils')

/**
 * Returns the log day of a date. It lasts from `startTime`, "HH:mm:ss", to the same time on the
 * next date.
 */
export function calculateDailyLogPeriod(date: string, timezone: string, startTime: string) {
  const dateStr = readDate(date, timezone, startTime)
  const nextDayStr = addDays(dateStr, 1)
  const startTimeObj = instantAt(dateStr, startTime, timezone)
  const endTimeObj = instantAt(nextDayStr, startTime, timezone)
  const milliseconds = endTimeObj.epochMilliseconds - startTimeObj.epochMilliseconds
  return {
    startTimeObj: startTimeObj.toZonedDateTimeISO(timezone),
    endTimeObj: endTimeObj.toZonedDateTimeISO(timezone),
    dateStr,
    prevDayStr: addDays(dateStr, -1),
    nextDayStr,
    hours: Math.round(milliseconds / 3_600_000),
  }
}

/** Turns "13:05:00" into "1:05:00 PM". */
export function convertStartTimeForDisplay(startTime: string) {
  const hour = Number(startTime.slice(0, 2))
  return `${hour % 12 || 12}${startTime.slice(2)} ${hour < 12 ? 'AM' : 'PM'}`
}

function readDate(date: string, timezone: string, startTime: string) {
  if (isDate(date)) return date
  logger.error(
    `calculateDailyLogPeriod got invalid date: date=${date} timezone=${timezone} startTime=${startTime}`,
  )
  // One unreadable date must not keep the other days from being shown.
  return Temporal.Now.plainDateISO(timezone).toString()
}
