/*
 * Turns short texts about duty status changes into daily logs, without a phone or a database.
 * `readChanges` parses the texts, `makeLogs` spreads the changes over consecutive days, and
 * `cutLogs` takes the result back to an earlier time. Each log starts with the duty status and
 * history that the previous one ends with, so the changes have to be in ascending order.
 */
import { toInstant } from 'app/core/time/instant'
import { DailyLog } from 'app/models/log/DailyLog'
import { DailyLogCarrier, DailyLogDriver } from 'app/models/log/DailyLogParts'
import { DSHistory } from 'app/models/log/DSHistory'
import { DutyStatusChange } from 'app/models/log/ELDEvents'
import { EventCode } from 'app/models/log/eldEventCodes'
import { LogDate, type LogDay } from 'app/models/log/LogDate'

const { OffDuty, SleeperBerth, Driving, OnDuty } = EventCode.DutyStatusChange
const codes = { off: OffDuty, sleeper: SleeperBerth, driving: Driving, on: OnDuty }

/** When a duty status starts, in milliseconds since the epoch. */
export type Change = [time: number, status: keyof typeof codes]

/**
 * `localTime` doesn't use this but names the time zone itself. Another carrier in `makeLogs` moves
 * the limits of the days, not the changes.
 */
export const chicago: LogDay = { timezone: 'America/Chicago', startTime: '00:00:00' }

export const federalDriver = {
  hosRulesMode: 'FMCSA',
  vehicleType: 'property',
  dutyCycleType: '70/8',
  exemptFromHosRules: false,
  exUs30MinuteBreak: false,
  exUs24HourCycleReset: false,
  splitBerthEnabled: true,
}

/** Returns the instant of a time in Chicago, such as "2024-01-16 06:00". */
export const localTime = (text: string) =>
  Temporal.PlainDateTime.from(text).toZonedDateTime('America/Chicago').toInstant()

/** Reads the changes of one day from a text such as "2024-01-16 06:00 on, 07:00 driving". */
export const readChanges = (...days: string[]): Change[] =>
  days.flatMap(day =>
    day
      .slice(11)
      .split(', ')
      .map((change): Change => {
        // The date takes up the first ten characters and applies to all changes of the text. The
        // status must be a key of `codes`.
        const [time, status] = change.split(' ')
        const start = localTime(`${day.slice(0, 10)} ${time}`)
        return [start.epochMilliseconds, status as Change[1]]
      }),
  )

/** Returns the logs that result from duty status changes, from the first change until a time. */
export function makeLogs(
  changes: readonly Change[],
  until: number,
  driver: Partial<typeof federalDriver> = {},
  carrier = chicago,
) {
  const logs: DailyLog[] = []
  // The last day is included as a whole, so its log ends at the next day's start, not at `until`.
  // There must be at least one change.
  const lastDate = LogDate.at(toInstant(until), carrier)
  let date = LogDate.at(toInstant(changes[0][0]), carrier)
  for (; date <= lastDate; date = LogDate.offset(date, 1)) {
    const startTime = LogDate.start(date, carrier)
    const endTime = LogDate.start(LogDate.offset(date, 1), carrier)
    // The numbers are given before the filter, so they continue across days: after two changes on
    // the first day, the next day starts with 3. A change exactly at midnight belongs to the day
    // that begins.
    const eldEvents = changes
      .map(([time, status], index) => ({ time, eventCode: codes[status], sequenceNo: index + 1 }))
      .filter(({ time }) => time >= startTime.epochMilliseconds && time < endTime.epochMilliseconds)
      .map(
        ({ time, ...event }) => new DutyStatusChange({ ...event, eventDateTime: toInstant(time) }),
      )
    // A day without changes keeps the previous status. Only the first log starts off duty with a
    // new history.
    const previous = logs.at(-1)
    const initialDutyStatus = previous?.getDutyStatusAt(previous.endTime) ?? OffDuty
    logs.push(
      new DailyLog({
        date,
        startTime,
        endTime,
        eldEvents,
        initialDutyStatus,
        carrier: new DailyLogCarrier(carrier),
        driver: new DailyLogDriver({ ...federalDriver, ...driver }),
        initialDSHistory: previous?.computeDSHistory() ?? DSHistory.initialize(startTime, carrier),
        sourceSequenceNo: eldEvents.at(-1)?.sequenceNo ?? 0,
      }),
    )
  }
  return logs
}

/** Returns the logs as they were at a time. */
export function cutLogs(logs: readonly DailyLog[], time: number) {
  const index = DailyLog.findIndexForTime(logs, toInstant(time))
  const log = logs[index]
  // An event exactly at this time is kept. The log still spans its whole day, and the logs after
  // it are dropped.
  const eldEvents = log.eldEvents.filter(event => event.eventDateTime.epochMilliseconds <= time)
  const sourceSequenceNo = eldEvents.at(-1)?.sequenceNo ?? 0
  return [...logs.slice(0, index), log.clone({ eldEvents, sourceSequenceNo })]
}
