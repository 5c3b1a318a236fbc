import { isBefore } from 'app/core/time/instant'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { isStatusChange } from 'app/models/log/dailyLogUtils'
import { isStatusIn } from 'app/models/log/driverChanges'
import { EventCode, EventRecordOrigin, EventRecordStatus } from 'app/models/log/eldEventCodes'
import {
  DailyLog,
  type DailyLogEvent,
  DailyLogEvents,
  type ELDEvent,
} from 'app/models/ModelRegistry'
import { recordEquals } from 'app/models/recordEquals'
import { askWhoDrove } from './recordedElsewhere'

const {
  AddEldEvent,
  AddViolation,
  EditEldEventStatus,
  EditHeaderFields,
  MigrateDailyLog,
  UpdateViolation,
} = DailyLogEvents

export interface Histories {
  /** The logs as they were on this phone before the events, and after them. */
  before: DailyLogs
  after: DailyLogs
  /** Those from elsewhere, on which the events are laid. */
  others: DailyLogs
}

/**
 * The events without what another phone has made pointless since. What the driver had entered of it is
 * named later, as the logs lack it.
 */
export function withoutOutdated(
  events: readonly DailyLogEvent[],
  histories: Histories,
  isThere: (eldSequenceNo: number) => boolean,
  correctsSame: (event: ELDEvent, other: ELDEvent) => boolean,
): DailyLogEvent[] {
  const others = withoutOwnDeletions(events, histories.others, isThere)
  const current = askWhoDrove(events, histories.after, histories.others, isThere)
  return current.flatMap(event => {
    if (isWorkedOut(event)) return []
    // It changes nothing that another phone has recorded.
    if (event instanceof AddEldEvent && event.payload.isUnidentified) return [event]
    const other = others.find(({ date }) => date === event.date)
    const isOlder = other?.updatedAt && isBefore(event.createdAt!, other.updatedAt)
    if (!isOlder) return [event]
    if (event instanceof EditHeaderFields)
      return withoutChangedFields(event, other, histories, events)
    const isPointless =
      isEnteredAgain(event, others, histories) ||
      isWithinDrive(event, others, isThere) ||
      findOtherCorrections(event, others, isThere, correctsSame).length > 0
    return isPointless ? [] : [event]
  })
}

/** That happens anew, from the logs as they now are. */
const isWorkedOut = (event: DailyLogEvent) =>
  [AddViolation, MigrateDailyLog, UpdateViolation].some(type => event instanceof type)

/**
 * The value that was typed last stays, be it there or here; a log tells no more than when it has changed
 * last. What answers a change request counts in any case.
 */
function withoutChangedFields(
  event: DailyLogEvents.EditHeaderFields,
  other: DailyLog,
  { before, others }: Histories,
  events: readonly DailyLogEvent[],
) {
  if (event.changeRequestId) return [event]
  // Stored after one of the events, a log doesn't tell what was there before them.
  const known = before.find(
    ({ date, sourceSequenceNo: no }) =>
      date === event.date && !events.some(e => e.date === date && e.sequenceNo! <= no),
  )
  // A day begins with what the one before it had: nobody has typed that.
  const initial = known ? [known] : [before, others].map(logs => findLogBefore(logs, event.date))
  const fields = event.payload.fields.filter(({ field }) => {
    const name = DailyLog.fieldPathFromSerializedKeyPath(field).split('.')[0] as keyof DailyLog
    return initial.some(log => (log ? recordEquals(other[name], log[name]) : !other[name]))
  })
  return fields.length > 0 ? [event.clone({ payload: event.payload.clone({ fields }) })] : []
}

const findLogBefore = (logs: DailyLogs, day: string) => logs.findLast(({ date }) => date < day)

/** The driver may have entered a status on the other phone, too. */
function isEnteredAgain(event: DailyLogEvent, others: DailyLogs, { after }: Histories) {
  if (!(event instanceof AddEldEvent)) return false
  const log = after.find(({ date }) => date === event.date)
  const { payload } = event
  const isStatus = isStatusChange(payload) && payload.isActiveForDriver
  return log !== undefined && isStatus && isStatusIn(others, log, payload)
}

/**
 * What stands there in place of the entry that the event corrects, which damage may have taken here. Only
 * the last correction counts.
 */
export function findOtherCorrections(
  event: DailyLogEvent,
  others: DailyLogs,
  isThere: (eldSequenceNo: number) => boolean,
  correctsSame: (event: ELDEvent, other: ELDEvent) => boolean,
): readonly ELDEvent[] {
  if (!(event instanceof AddEldEvent) || !event.payload.sourceSequenceNo) return []
  return others
    .flatMap(log => log.activeEldEvents)
    .filter(other => other.sourceSequenceNo && !isThere(other.sequenceNo!))
    .filter(other => correctsSame(event.payload, other))
}

/** It would end driving that the other phone has recorded. What this one has begun, it may end. */
function isWithinDrive(
  event: DailyLogEvent,
  others: DailyLogs,
  isThere: (eldSequenceNo: number) => boolean,
) {
  if (!(event instanceof AddEldEvent) || !isStatusChange(event.payload)) return false
  const isActiveStatus = (other: ELDEvent) => isStatusChange(other) && other.isActiveForDriver
  const status = DailyLog.findLastEvent(others, event.payload.eventDateTime, isActiveStatus)
  return (
    status?.eventCode === EventCode.DutyStatusChange.Driving &&
    status.eventRecordOrigin === EventRecordOrigin.Automatic &&
    !isThere(status.sequenceNo!)
  )
}

/** Else what is corrected would count as there, and go with the old entry. */
function withoutOwnDeletions(
  events: readonly DailyLogEvent[],
  others: DailyLogs,
  isThere: (eldSequenceNo: number) => boolean,
) {
  const deleted = events
    .filter(event => event instanceof EditEldEventStatus)
    .filter(({ payload }) => payload.eventStatus !== EventRecordStatus.Active)
    .map(({ payload }) => payload.sequenceNo)
    .filter(isThere)
  return others.map(log =>
    log.clone({ eldEvents: log.eldEvents.filter(event => !deleted.includes(event.sequenceNo!)) }),
  )
}
