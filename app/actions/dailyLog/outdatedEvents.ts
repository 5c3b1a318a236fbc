import { pick } from 'app/core/pick'
import { isBefore } from 'app/core/time/instant'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { isStatusChange } from 'app/models/log/dailyLogUtils'
import { isStatusIn } from 'app/models/log/driverChanges'
import {
  EventCode,
  EventRecordOrigin,
  EventRecordStatus,
  EventType,
} from 'app/models/log/eldEventCodes'
import {
  DailyLog,
  type DailyLogEvent,
  DailyLogEvents,
  type ELDEvent,
} from 'app/models/ModelRegistry'
import { recordEquals } from 'app/models/recordEquals'

const {
  AddEldEvent,
  AddViolation,
  EditEldEventStatus,
  EditHeaderFields,
  MigrateDailyLog,
  UpdateViolation,
} = DailyLogEvents

const signedFields = [
  'date',
  'startTime',
  'endTime',
  'carrier',
  'driver',
  'coDriver',
  'shippingInfo',
  'trailerInfo',
  'initialDutyStatusEvent',
  'initialUseTypeEvent',
] as const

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
): DailyLogEvent[] {
  const others = withoutOwnDeletions(events, histories.others, isThere)
  const ownLogins = events
    .filter(event => event instanceof AddEldEvent)
    .map(({ payload }) => payload)
    .filter(isLoginOrLogout)
  return events.flatMap(event => {
    if (isWorkedOut(event)) return []
    if (isOfSomebodyElse(event, ownLogins, others, isThere)) return []
    if (isCertification(event)) return isSameLog(event.date, histories) ? [event] : []
    const other = others.find(({ date }) => date === event.date)
    const isOlder = other?.updatedAt && isBefore(event.createdAt!, other.updatedAt)
    if (!isOlder) return [event]
    if (event instanceof EditHeaderFields) return withoutChangedFields(event, other, histories)
    const isPointless =
      isEnteredAgain(event, others, histories) || isWithinDrive(event, others, isThere)
    return isPointless ? [] : [event]
  })
}

/** That happens anew, from the logs as they now are. */
const isWorkedOut = (event: DailyLogEvent) =>
  [AddViolation, MigrateDailyLog, UpdateViolation].some(type => event instanceof type)

const isLoginOrLogout = ({ eventType }: ELDEvent) => eventType === EventType.DriverLoginLogout

/**
 * The truck of a phone that was left behind may have gone on with another driver, while this one was logged
 * in elsewhere.
 */
function isOfSomebodyElse(
  event: DailyLogEvent,
  ownLogins: readonly ELDEvent[],
  others: DailyLogs,
  isThere: (eldSequenceNo: number) => boolean,
) {
  if (!(event instanceof AddEldEvent) || isLoginOrLogout(event.payload)) return false
  const { eventDateTime: time, eventRecordOrigin } = event.payload
  if (eventRecordOrigin !== EventRecordOrigin.Automatic) return false
  const login = DailyLog.findLastEvent(others, time, isLoginOrLogout, true)
  if (login?.eventCode !== EventCode.DriverLoginLogout.Login) return false
  const hasReturned = ownLogins.some(
    ({ eventDateTime }) =>
      !isBefore(eventDateTime, login.eventDateTime) && !isBefore(time, eventDateTime),
  )
  return !isThere(login.sequenceNo!) && !hasReturned
}

const isCertification = (event: DailyLogEvent) =>
  event instanceof AddEldEvent && event.payload.eventType === EventType.DriverCertification

/** The driver has signed what the log said here, and nothing else. */
function isSameLog(date: string, { before, others }: Histories) {
  const [known, other] = [before, others].map(logs => logs.find(log => log.date === date))
  return recordEquals(known && getSignedPart(known), other && getSignedPart(other))
}

/** Without what changes by itself, such as the violations as soon as a phone begins the next day. */
const getSignedPart = (log: DailyLog) =>
  new DailyLog({ ...pick(log, signedFields), eldEvents: log.activeEldEvents })

/**
 * A field that isn't what it was here has been changed on the other phone. What answers a change request
 * counts in any case.
 */
function withoutChangedFields(
  event: DailyLogEvents.EditHeaderFields,
  other: DailyLog,
  { before }: Histories,
) {
  if (event.changeRequestId) return [event]
  // A day begins with what the one before it had.
  const known = before.findLast(({ date }) => date <= event.date)
  const fields = event.payload.fields.filter(({ field }) => {
    const name = DailyLog.fieldPathFromSerializedKeyPath(field).split('.')[0] as keyof DailyLog
    return known ? recordEquals(other[name], known[name]) : !other[name]
  })
  return fields.length > 0 ? [event.clone({ payload: event.payload.clone({ fields }) })] : []
}

/** The driver may have entered a status on the other phone, too. */
function isEnteredAgain(event: DailyLogEvent, others: DailyLogs, { after }: Histories) {
  if (!(event instanceof AddEldEvent)) return false
  const log = after.find(({ date }) => date === event.date)
  const { payload } = event
  const isStatus = isStatusChange(payload) && payload.isActiveForDriver
  return log !== undefined && isStatus && isStatusIn(others, log, payload)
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
