import { EventCode, EventType } from 'app/models/log/eldEventCodes'
import { LogDate } from 'app/models/log/LogDate'
import { ViolationSubtypes } from 'app/models/log/violationConstants'
import type { DailyLog } from 'app/models/ModelRegistry'

/** A violation, with its times in milliseconds since the epoch. */
export interface Offense {
  subtype: string
  start: number
  end: number
}

interface Period {
  status: number
  start: number
  end: number
}

const hourMs = 3_600_000
const { Driving, OffDuty, SleeperBerth } = EventCode.DutyStatusChange
const isRest = ({ status }: Period) => status === OffDuty || status === SleeperBerth
const isDriving = ({ status }: Period) => status === Driving

/** Finds violations of the driving limits, and statuses whose location is still missing. */
export const findUnlawful = (logs: readonly DailyLog[], now: number) => [
  ...findOverrun(logs, now),
  ...findWithoutPlace(logs),
]

/**
 * Applies the federal rules for freight independently of the app, as plainly as they are written:
 * 11 hours of driving within 14 hours after a rest of 10 hours, a break of half an hour after 8
 * hours of driving, and 70 hours of work in 8 days. A rest of 34 hours restarts the 8 days. Split
 * rests aren't supported.
 */
function findOverrun(logs: readonly DailyLog[], now: number): Offense[] {
  const periods = readPeriods(logs, now)
  return periods.filter(isDriving).flatMap(drive => {
    const before = periods.filter(({ start }) => start < drive.start)
    const shift = before.slice(findLastLong(before, isRest, 10) + 1)
    const sinceBreak = before.slice(findLastLong(before, period => !isDriving(period), 0.5) + 1)
    const week = before.slice(findLastLong(before, isRest, 34) + 1)
    const log = logs.findLast(({ startTime }) => startTime.epochMilliseconds <= drive.start)!
    const firstDay = LogDate.start(LogDate.offset(log.date, -7), log.carrier).epochMilliseconds
    const worked = week
      .filter(period => !isRest(period))
      .map(({ start, end }) => Math.max(0, end - Math.max(start, firstDay)))
    const { DrivingBreak, DrivingLimit, DutyCycle, DutyShift } = ViolationSubtypes
    const limits = [
      [DrivingBreak, drive.start + 8 * hourMs - total(sinceBreak.filter(isDriving))],
      [DrivingLimit, drive.start + 11 * hourMs - total(shift.filter(isDriving))],
      [DutyShift, (shift.find(period => !isRest(period)) ?? drive).start + 14 * hourMs],
      [DutyCycle, drive.start + 70 * hourMs - sum(worked)],
    ] as const
    return limits
      .filter(([, limit]) => limit < drive.end - 1000)
      .map(([subtype, limit]) => ({
        subtype,
        start: Math.max(limit, drive.start),
        end: drive.end,
      }))
  })
}

/** Finds statuses without a location. If the phone's clock jumps, the latest position seems old. */
function findWithoutPlace(logs: readonly DailyLog[]): Offense[] {
  return logs
    .flatMap(log => log.activeEldEvents)
    .filter(
      ({ eventType, latitude, locationDescription }) =>
        eventType === EventType.DutyStatusChange && latitude === 'X' && !locationDescription,
    )
    .map(({ eventDateTime: { epochMilliseconds: time } }) => ({
      subtype: ViolationSubtypes.MissingLocation,
      start: time,
      end: time,
    }))
}

/** Returns the duty statuses in order. Successive periods with the same status are joined. */
function readPeriods(logs: readonly DailyLog[], now: number) {
  const first = logs[0]
  // A driver without earlier logs has rested.
  const start = first.startTime.epochMilliseconds - 34 * hourMs
  const periods: Period[] = [{ status: first.initialDutyStatus, start, end: now }]
  for (const { eventCode, eventDateTime, eventType } of logs.flatMap(log => log.activeEldEvents)) {
    const last = periods.at(-1)!
    if (eventType !== EventType.DutyStatusChange || eventCode === last.status) continue
    last.end = eventDateTime.epochMilliseconds
    periods.push({ status: eventCode, start: last.end, end: now })
  }
  return periods
}

/** Returns the last period that ends this many hours of matching periods in a row, or -1. */
function findLastLong(
  periods: readonly Period[],
  belongs: (period: Period) => boolean,
  hours: number,
) {
  let time = 0
  let last = -1
  periods.forEach((period, index) => {
    time = belongs(period) ? time + period.end - period.start : 0
    if (time >= hours * hourMs) last = index
  })
  return last
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0)
const total = (periods: readonly Period[]) => sum(periods.map(({ start, end }) => end - start))
