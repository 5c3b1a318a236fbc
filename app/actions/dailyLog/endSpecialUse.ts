import { repeatSituation } from 'app/actions/eld/eventValues'
import { isBefore } from 'app/core/time/instant'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { EventCode, EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import { type ELDEvent, ELDEvents } from 'app/models/ModelRegistry'
import type { DailyLogUpdater } from './DailyLogUpdater'
import { findEldEvent } from './EldNumbers'

const { Normal } = EventCode.UseTypeChange

/**
 * Ends personal conveyance and yard moves at the next duty status from a phone that didn't know
 * about them. Otherwise the driving that it recorded would count as part of them. `chosenNos` are
 * the numbers of events that have taken over the driver's choice on the other phone.
 */
export function endSpecialUse(
  updater: DailyLogUpdater,
  ownLogs: DailyLogs,
  otherLogs: DailyLogs,
  chosenNos: readonly number[],
) {
  const statuses = updater.dailyLogs
    .flatMap(log => log.activeEldEvents)
    .filter(({ eventType }) => eventType === EventType.DutyStatusChange)
  for (const status of statuses) {
    const { eventDateTime: time, sequenceNo } = status
    if (getUseTypeAt(updater.dailyLogs, time) === Normal) continue
    const isTheirs = chosenNos.includes(sequenceNo!) || findEldEvent(otherLogs, sequenceNo!)
    const source = isTheirs ? otherLogs : ownLogs
    if (getUseTypeAt(source, time) !== Normal) continue
    // A duty status follows its use type after 0.1 s.
    endSpecialUseAt(updater, time.subtract({ milliseconds: 100 }), status)
  }
}

/**
 * Ends personal conveyance or a yard move before another status. The truck's position and readings
 * are those at the start of that status.
 */
export function endSpecialUseAt(
  updater: DailyLogUpdater,
  eventDateTime: Temporal.Instant,
  status: ELDEvent,
) {
  const { date } = updater.getOrCreateDailyLogForTime(eventDateTime)
  const event = new ELDEvents.UseTypeChange({
    ...repeatSituation(status),
    eventCode: Normal,
    eventDateTime,
    eventRecordOrigin: EventRecordOrigin.Automatic,
  })
  updater.addEldEvent(date, event)
}

const getUseTypeAt = (logs: DailyLogs, time: Temporal.Instant) =>
  logs.findLast(log => !isBefore(time, log.startTime))?.getUseTypeAt(time) ?? Normal
