import { addDays } from 'app/core/time/days'
import { isBefore } from 'app/core/time/instant'
import { formatPattern, parsePattern } from 'app/core/time/pattern'
import { type ConvertedDailyLog, calculateDailyLogPeriod } from 'app/models/log/dailyLogUtils'
import type { ListedEvent } from './EventEdit'

/** The reasons why the time that the driver picked can't be used as it is. */
export const TimeCorrectionType = {
  NonExistentTimeDST: 'nonExistentTimeDST',
  NonExistentTimeDSTOnDailyLogEnd: 'nonExistentTimeDSTOnDailyLogEnd',
  NonExistentTimeShortDailyLog: 'nonExistentTimeShortDailyLog',
  TimeOnDailyLogEnd: 'timeOnDailyLogEnd',
  AmbiguousTimeDST: 'ambiguousTimeDST',
  AmbiguousTimeLongDailyLog: 'ambiguousTimeLongDailyLog',
  AmbiguousTimeBoth: 'ambiguousTimeBoth',
  None: 'none',
} as const

export type TimeCorrectionType = (typeof TimeCorrectionType)[keyof typeof TimeCorrectionType]

export const TimeOfDayPattern = 'h:mm a'

type LogPeriod = Pick<ConvertedDailyLog, 'date' | 'timezone' | 'logStartTime' | 'logEndTime'>

interface Candidate {
  time: Temporal.ZonedDateTime
  isAtEnd: boolean
  /** True if the clocks skip the picked time, so that this one replaces it. */
  isShifted: boolean
  /** True if the clocks show the picked time twice, and this is the second time. */
  isRepeated: boolean
}

/** Finds the times within a log that a time of day, such as "2:30 am", can mean. */
export function checkTimeValidity(timeOfDay: string, log: LogPeriod) {
  let found = [-1, 0, 1].flatMap(days => findCandidates(timeOfDay, addDays(log.date, days), log))
  if (found.length > 1) found = found.filter(({ isAtEnd }) => !isAtEnd)
  if (found.length > 1) found = found.filter(({ isShifted }) => !isShifted)
  const candidates = found.map(({ time }) => time)
  if (found.length > 1) return { type: getAmbiguity(found), candidates }
  const [only] = found
  if (!only) return { type: TimeCorrectionType.NonExistentTimeShortDailyLog, candidates }
  const { time, isAtEnd, isShifted } = only
  if (isAtEnd) {
    const { NonExistentTimeDSTOnDailyLogEnd, TimeOnDailyLogEnd } = TimeCorrectionType
    return {
      type: isShifted ? NonExistentTimeDSTOnDailyLogEnd : TimeOnDailyLogEnd,
      candidates: [time.subtract({ seconds: 1 })],
    }
  }
  const { NonExistentTimeDST, None } = TimeCorrectionType
  return { type: isShifted ? NonExistentTimeDST : None, candidates }
}

/**
 * Returns true if the log has 25 hours, and the clocks haven't been set back yet at the given time.
 */
export function isDaylightTime(
  time: Temporal.Instant,
  { date, timezone, startTime }: Pick<ConvertedDailyLog, 'date' | 'timezone' | 'startTime'>,
) {
  if (calculateDailyLogPeriod(date, timezone, startTime).hours !== 25) return false
  const local = time.toZonedDateTimeISO(timezone)
  return local.offsetNanoseconds === local.startOfDay().offsetNanoseconds
}

/**
 * Returns the nearest event that is less than a minute away. Its location is where the driver was
 * at the time.
 */
export function findNearestEvent(events: readonly ListedEvent[], time: Temporal.Instant) {
  const getDistance = (event: ListedEvent) =>
    Math.abs(event.time.epochMilliseconds - time.epochMilliseconds)
  return events
    .filter(event => getDistance(event) < 60_000)
    .sort((a, b) => getDistance(a) - getDistance(b))
    .at(0)
}

function findCandidates(timeOfDay: string, date: string, log: LogPeriod): Candidate[] {
  const { timezone, logStartTime, logEndTime } = log
  const text = `${date} ${timeOfDay}`
  const first = parsePattern(text, `YYYY-MM-DD ${TimeOfDayPattern}`, timezone)!
  const second = first.add({ hours: 1 })
  const isPicked = (time: Temporal.ZonedDateTime) =>
    formatPattern(time, TimeOfDayPattern) === timeOfDay
  return [first, ...(isPicked(second) ? [second] : [])]
    .filter(time => !isBefore(time.toInstant(), logStartTime))
    .filter(time => !isBefore(logEndTime, time.toInstant()))
    .map(time => ({
      time,
      isAtEnd: time.toInstant().equals(logEndTime),
      isShifted: !isPicked(time),
      isRepeated: time === second,
    }))
}

function getAmbiguity(found: readonly Candidate[]) {
  const { AmbiguousTimeBoth, AmbiguousTimeDST, AmbiguousTimeLongDailyLog } = TimeCorrectionType
  if (!found.some(({ isRepeated }) => isRepeated)) return AmbiguousTimeLongDailyLog
  return found.length > 2 ? AmbiguousTimeBoth : AmbiguousTimeDST
}
