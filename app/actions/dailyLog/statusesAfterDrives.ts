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
 * other phone since the start of the drive, that status follows the drive instead. Returns the
 * codes of these statuses by the number of the event that ends the drive.
 */
export function findStatusesAfterDrives(
  events: readonly DailyLogEvent[],
  ownLogs: DailyLogs,
  otherLogs: DailyLogs,
) {
  const codes = new Map<number, number>()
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
    if (isChosen) codes.set(end.sequenceNo!, last.eventCode!)
  }
  return codes
}

const isDutyStatus = ({ eventType, isActiveForDriver }: ELDEvent) =>
  eventType === EventType.DutyStatusChange && isActiveForDriver

const isRecorded = ({ eventRecordOrigin }: ELDEvent) =>
  eventRecordOrigin === EventRecordOrigin.Automatic
