import { pick } from 'app/core/pick'
import { isBefore } from 'app/core/time/instant'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { beginsDriving, isLogin } from 'app/models/log/dailyLogUtils'
import { getAddedNumbers } from 'app/models/log/driverChanges'
import { EventCode, EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import {
  DailyLog,
  type DailyLogEvent,
  DailyLogEvents,
  type ELDEvent,
  ELDEvents,
} from 'app/models/ModelRegistry'
import type { EldNumbers } from './EldNumbers'

const { AddEldEvent, EditHeaderFields } = DailyLogEvents
const { DriverLoginLogout, DutyStatusChange, IntermediateLog, UseTypeChange } = EventType

/**
 * Turns events into unidentified driving if someone else may have driven this phone's truck,
 * because the driver was logged in on another phone. The driver is then asked about this driving.
 *
 * Driving counts as the driver's own if the driver did something on this phone before it. Logouts
 * recorded while the driver was logged in elsewhere are left out. `after` are this phone's logs
 * after the events, `others` the backend's.
 */
export function askWhoDrove(
  events: readonly DailyLogEvent[],
  after: DailyLogs,
  others: DailyLogs,
  numbers: EldNumbers,
): DailyLogEvent[] {
  const isDoubtful = (event: DailyLogEvent): boolean => {
    if (!isRecorded(event)) return false
    const { eventDateTime: time } = event.payload
    // The end of a drive belongs to the driver who started it.
    const drive = findDriveOf(event.payload, after)
    if (drive)
      return events.some(other => getEldNo(other) === drive.sequenceNo && isDoubtful(other))
    const last = DailyLog.findLastEvent(others, time, isLoginOrLogout, true)
    if (!last || !isLogin(last) || numbers.isShared(last.sequenceNo!)) return false
    return !events.some(
      other =>
        other.sequenceNo! < event.sequenceNo! &&
        isDoneByDriver(other) &&
        !isBefore(other.createdAt!, last.eventDateTime) &&
        !isBefore(time, getTime(other)),
    )
  }
  const doubtful = events.filter(isDoubtful)
  return events.flatMap(event => {
    if (!(event instanceof AddEldEvent) || !doubtful.includes(event)) return [event]
    if (isLoginOrLogout(event.payload)) return []
    const asked = event.clone({ payload: event.payload.clone({ isUnidentified: true }) })
    const end = findEnd(event, after, doubtful)
    return end ? [asked, end] : [asked]
  })
}

/**
 * Returns true if the event was recorded automatically, so that someone else may have caused it.
 * Personal conveyance and yard moves are always the driver's, and so are their ends.
 */
const isRecorded = (event: DailyLogEvent): event is DailyLogEvents.AddEldEvent =>
  event instanceof AddEldEvent &&
  event.payload.eventRecordOrigin === EventRecordOrigin.Automatic &&
  event.payload.eventType !== UseTypeChange &&
  !event.payload.isUnidentified &&
  !isLogin(event.payload)

/** Returns the start of the drive that the event ends or continues, if any. */
export function findDriveOf(event: ELDEvent, logs: DailyLogs) {
  const isPart = isDutyStatus(event) ? !beginsDriving(event) : event.eventType === IntermediateLog
  if (!isPart) return null
  const last = DailyLog.findLastEvent(
    logs,
    event.eventDateTime,
    other => other.isActiveForDriver && isDutyStatus(other),
  )
  return last && beginsDriving(last) ? last : null
}

const getEldNo = (event: DailyLogEvent) =>
  event instanceof AddEldEvent ? event.payload.sequenceNo : null

const isDutyStatus = ({ eventType }: ELDEvent) => eventType === DutyStatusChange

function isDoneByDriver(event: DailyLogEvent) {
  if (event instanceof EditHeaderFields) {
    const { changeRequestId, payload } = event
    return !changeRequestId && payload.fields.some(({ field }) => DailyLog.findEnteredField(field))
  }
  if (!(event instanceof AddEldEvent)) return false
  const { DriverEdit, AssumedFromUD } = EventRecordOrigin
  const { eventRecordOrigin } = event.payload
  return (
    isLogin(event.payload) ||
    eventRecordOrigin === DriverEdit ||
    eventRecordOrigin === AssumedFromUD
  )
}

/**
 * Returns the time that an event of the driver is about, or when it was created if that is earlier.
 * Most entries are about the time when they are made, but the log's clock may be behind the
 * phone's.
 */
function getTime(event: DailyLogEvent) {
  const createdAt = event.createdAt!
  if (!(event instanceof AddEldEvent)) return createdAt
  const { eventDateTime } = event.payload
  return isBefore(eventDateTime, createdAt) ? eventDateTime : createdAt
}

const isLoginOrLogout = ({ eventType }: ELDEvent) => eventType === DriverLoginLogout

/**
 * Returns an end for a drive that has none, for example because the driver has ended it. The driver
 * can only be asked about a drive with an end.
 */
function findEnd(
  drive: DailyLogEvents.AddEldEvent,
  after: DailyLogs,
  doubtful: readonly DailyLogEvent[],
) {
  const { eventDateTime: start, sequenceNo } = drive.payload
  if (!beginsDriving(drive.payload)) return null
  const numbers = getAddedNumbers(doubtful)
  const isDoubtful = (event: ELDEvent) => numbers.includes(event.sequenceNo)
  const events = after.flatMap(log => log.activeEldEvents)
  const index = events.findIndex(event => event.sequenceNo === sequenceNo)
  if (index < 0) return null
  const later = events.slice(index + 1)
  const next = later.find(event => isDutyStatus(event) || isLogin(event))
  if (next && isDoubtful(next)) return null
  // If no status follows, the drive ends with the last event that was recorded during it.
  const until = next ? later.slice(0, later.indexOf(next)) : later
  const last = until.findLast(isDoubtful) ?? drive.payload
  const eventDateTime = next
    ? next.eventDateTime.subtract({ seconds: 1 })
    : last.eventDateTime.add({ seconds: 1 })
  if (!isBefore(start, eventDateTime)) return null
  const payload = drive.payload.clone({
    ...pick(next && isDutyStatus(next) ? next : last, ELDEvents.readingNames),
    sequenceNo: null,
    eventCode: EventCode.DutyStatusChange.OnDuty,
    eventDateTime,
    annotation: null,
    isUnidentified: true,
  })
  const log = after[DailyLog.findIndexForTime(after, eventDateTime)]
  return drive.clone({ date: log?.date ?? drive.date, payload })
}
