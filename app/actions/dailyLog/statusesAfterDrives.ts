import { isBefore } from 'app/core/time/instant'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { beginsDriving } from 'app/models/log/dailyLogUtils'
import { EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import {
  DailyLog,
  type DailyLogEvent,
  DailyLogEvents,
  type ELDEvent,
} from 'app/models/ModelRegistry'
import { findDriveOf } from './recordedElsewhere'

/**
 * A phone ends a drive with ON DUTY automatically. If the driver has chosen another status on the
 * other phone since the start of the drive, that status follows the drive instead. Returns what
 * changes, by the number of the event that ends the drive. `removed` are entries that the other
 * logs lose.
 */
export function findStatusesAfterDrives(
  events: readonly DailyLogEvent[],
  ownLogs: DailyLogs,
  otherLogs: DailyLogs,
  removed: readonly { sequenceNo: number }[],
) {
  const changes = new Map<number, Partial<ELDEvent>>()
  for (const event of events) {
    if (!(event instanceof DailyLogEvents.AddEldEvent)) continue
    const { payload: end } = event
    const drive = isDutyStatus(end) && isRecorded(end) && findDriveOf(end, ownLogs)
    if (!drive) continue
    const last = DailyLog.findLastEvent(otherLogs, end.eventDateTime, isDutyStatus, true)
    const isChosen =
      last &&
      !isBefore(last.eventDateTime, drive.eventDateTime) &&
      !isRecorded(last) &&
      !beginsDriving(last)
    if (!isChosen) continue
    const isRemoved = removed.some(({ sequenceNo }) => sequenceNo === last.sequenceNo)
    changes.set(end.sequenceNo!, {
      eventCode: last.eventCode,
      eventRecordOrigin: EventRecordOrigin.DriverEdit,
      // If the driver's own entry is removed, its notes move here.
      annotation: isRemoved ? last.annotation : end.annotation,
    })
  }
  return changes
}

const isDutyStatus = ({ eventType, isActiveForDriver }: ELDEvent) =>
  eventType === EventType.DutyStatusChange && isActiveForDriver

const isRecorded = ({ eventRecordOrigin }: ELDEvent) =>
  eventRecordOrigin === EventRecordOrigin.Automatic
