import { pick } from 'app/core/pick'
import { isBefore } from 'app/core/time/instant'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { EventCode, EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import { ELDEvents } from 'app/models/ModelRegistry'
import type { DailyLogUpdater } from './DailyLogUpdater'
import { findEldEvent } from './EldNumbers'

const { Normal } = EventCode.UseTypeChange

/**
 * Ends personal conveyance and yard moves at the next duty status from a phone that didn't know
 * about them. Otherwise the driving that it recorded would count as part of them.
 */
export function endSpecialUse(updater: DailyLogUpdater, ownLogs: DailyLogs, otherLogs: DailyLogs) {
  const statuses = updater.dailyLogs
    .flatMap(log => log.activeEldEvents)
    .filter(({ eventType }) => eventType === EventType.DutyStatusChange)
  for (const status of statuses) {
    const { eventDateTime: time, sequenceNo } = status
    if (getUseTypeAt(updater.dailyLogs, time) === Normal) continue
    const source = findEldEvent(otherLogs, sequenceNo!) ? otherLogs : ownLogs
    if (getUseTypeAt(source, time) !== Normal) continue
    // A duty status follows its use type after 0.1 s.
    const eventDateTime = time.subtract({ milliseconds: 100 })
    const event = new ELDEvents.UseTypeChange({
      ...pick(status, ['vehicleInstanceId', ...ELDEvents.readingNames]),
      eventCode: Normal,
      eventDateTime,
      eventRecordOrigin: EventRecordOrigin.Automatic,
    })
    updater.addEldEvent(updater.getOrCreateDailyLogForTime(eventDateTime).date, event)
  }
}

const getUseTypeAt = (logs: DailyLogs, time: Temporal.Instant) =>
  logs.findLast(log => !isBefore(time, log.startTime))?.getUseTypeAt(time) ?? Normal
