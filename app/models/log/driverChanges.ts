import { isSameMinute } from 'app/core/time/instant'
import { formatPattern } from 'app/core/time/pattern'
import { recordEquals } from '../recordEquals'
import { type ChangeRequest, ChangeRequestClosed } from './ChangeRequests'
import { ChangeRequestStatus } from './changeRequestConstants'
import { DailyLog, type EnteredField, enteredFieldNames } from './DailyLog'
import {
  AddEldEvent,
  CloseChangeRequest,
  type DailyLogEvent,
  EditEldEventStatus,
  EditHeaderFields,
} from './DailyLogEvents'
import {
  beginsDriving,
  describeStatusAt,
  describeStatusChange,
  endsEntry,
  isStatusChange,
} from './dailyLogUtils'
import type { ELDEvent } from './ELDEvents'
import { EventRecordOrigin, EventRecordStatus, EventType } from './eldEventCodes'

type DailyLogs = readonly DailyLog[]

/** A change to the logs that the driver has entered or the ELD has recorded. */
export interface DriverChange {
  text: string
  /** Returns true if other logs of the same days include the change. */
  isIn: (logs: DailyLogs) => boolean
}

/** Returns the changes by these events that are still in the logs, without duplicates. */
export function findDriverChanges(
  logs: DailyLogs,
  events: readonly DailyLogEvent[],
  requests: readonly ChangeRequest[],
): DriverChange[] {
  const changes = new Map<string, DriverChange>()
  for (const log of logs) {
    const ofDay = events.filter(({ date }) => date === log.date)
    // Changes by a change request are listed as the driver's answer to it, so leave them out here.
    const own = ofDay.filter(({ changeRequestId }) => !changeRequestId)
    for (const change of [
      ...findStatuses(log, own),
      ...findDeletions(log, own),
      ...findHeaderFields(log, own),
      ...findSignature(log, own),
      ...findRejectedDriving(log, own),
      ...findAnswers(log, ofDay, requests),
    ]) {
      changes.set(change.text, change)
    }
  }
  return [...changes.values()]
}

/** Returns a text such as "March 5". */
const formatDay = (date: string) =>
  formatPattern(Temporal.PlainDate.from(date).toPlainDateTime(), 'MMMM D')

function findStatuses(log: DailyLog, events: readonly DailyLogEvent[]): DriverChange[] {
  const numbers = getAddedNumbers(events)
  return log.activeEldEvents
    .filter(event => isStatusChange(event) && numbers.includes(event.sequenceNo))
    .filter(endsEntry)
    .filter(isWorthRepeating)
    .map(event => {
      const text = describeStatusAt(log, event.eventDateTime)
      // A correction may have changed only these fields, so they have to match, too.
      const details = event.sourceSequenceNo ? (['annotation', 'locationDescription'] as const) : []
      const isSame = (other: ELDEvent) => details.every(name => other[name] === event[name])
      const isThere = hasStatus(text, event.eventDateTime, isSame)
      return { text, isIn: logs => isThere(logs) || isAskedAbout(logs, event) }
    })
}

/**
 * Returns false for the end of a drive that the phone has recorded or guessed. The driver didn't
 * enter it, so there is nothing to repeat.
 */
const isWorthRepeating = (event: ELDEvent) =>
  event.eventRecordOrigin !== EventRecordOrigin.Automatic || beginsDriving(event)

/**
 * Returns true if recorded driving is unidentified in the other logs, so that the driver is asked
 * about it.
 */
const isAskedAbout = (logs: DailyLogs, event: ELDEvent) =>
  beginsDriving(event) &&
  logs.some(log =>
    log.eldEvents.some(
      other =>
        other.isUnidentified &&
        beginsDriving(other) &&
        recordEquals(other.eventDateTime, event.eventDateTime),
    ),
  )

function findDeletions(log: DailyLog, events: readonly DailyLogEvent[]): DriverChange[] {
  const { InactiveChanged } = EventRecordStatus
  const added = getAddedNumbers(events)
  return events
    .filter(event => event instanceof EditEldEventStatus)
    .filter(({ payload }) => payload.eventStatus === InactiveChanged)
    .map(({ payload }) => log.getEldEventBySequenceNo(payload.sequenceNo))
    .filter(event => event !== undefined)
    .filter(event => isStatusChange(event) && !event.isUnidentified)
    .filter(
      ({ eventRecordOrigin, sequenceNo }) =>
        // Only the ELD itself deletes events that it has recorded.
        eventRecordOrigin !== EventRecordOrigin.Automatic &&
        !added.includes(sequenceNo) &&
        !isCorrected(log, sequenceNo!),
    )
    .map(event => {
      const status = describeStatusChange(log, event)
      const isThere = hasStatus(status, event.eventDateTime)
      return { text: `Deletion of ${status}`, isIn: logs => !isThere(logs) }
    })
}

/**
 * Returns true if a correction of the event is active, or a correction of that correction.
 * Otherwise, the driver has deleted it.
 */
const isCorrected = (log: DailyLog, number: number): boolean =>
  log.eldEvents
    .filter(
      ({ sequenceNo, sourceSequenceNo }) => sourceSequenceNo === number && sequenceNo! > number,
    )
    .some(event => event.isActiveForDriver || isCorrected(log, event.sequenceNo!))

const fieldTitles: Readonly<Record<EnteredField, string>> = {
  trailerInfo: 'Trailer',
  shippingInfo: 'Shipping document',
  coDriver: 'Co-driver',
}

function findHeaderFields(log: DailyLog, events: readonly DailyLogEvent[]): DriverChange[] {
  const edited = events
    .filter(event => event instanceof EditHeaderFields)
    .flatMap(({ payload }) => payload.fields.map(({ field }) => DailyLog.findEnteredField(field)))
  return enteredFieldNames
    .filter(name => edited.includes(name))
    .map(name => ({
      text: `${fieldTitles[name]} of ${formatDay(log.date)}`,
      isIn: logs =>
        logs.some(other => isSameDay(other, log) && recordEquals(other[name], log[name])),
    }))
}

function findSignature(log: DailyLog, events: readonly DailyLogEvent[]): DriverChange[] {
  const isNew = events.some(
    event =>
      event instanceof AddEldEvent && event.payload.eventType === EventType.DriverCertification,
  )
  // If the driver has changed the log after signing it, the signature no longer counts.
  if (!isNew || !log.isSigned) return []
  const isIn = (logs: DailyLogs) => logs.some(other => isSameDay(other, log) && other.isSigned)
  return [{ text: `Signature of ${formatDay(log.date)}`, isIn }]
}

function findAnswers(
  log: DailyLog,
  events: readonly DailyLogEvent[],
  requests: readonly ChangeRequest[],
): DriverChange[] {
  const isAnswer = (event: DailyLogEvent) =>
    event instanceof CloseChangeRequest &&
    event.payload.status !== ChangeRequestStatus.INVALID &&
    // The driver isn't asked about these requests.
    !requests.some(
      request =>
        request instanceof ChangeRequestClosed && request.remoteId === event.changeRequestId,
    )
  if (!events.some(isAnswer)) return []
  // The logs don't show the answer. If the backend lacks it, it automatically asks again.
  return [{ text: `Answer to a change request of ${formatDay(log.date)}`, isIn: () => true }]
}

/** Finds unidentified driving that the driver has rejected. */
function findRejectedDriving(log: DailyLog, events: readonly DailyLogEvent[]): DriverChange[] {
  const { Active, InactiveChangeRejected } = EventRecordStatus
  const numbers = events
    .filter(event => event instanceof EditEldEventStatus)
    .filter(({ payload }) => payload.eventStatus === InactiveChangeRejected)
    .map(({ payload }) => payload.sequenceNo)
  const rejected = log.eldEvents.filter(({ sequenceNo }) => numbers.includes(sequenceNo!))
  if (rejected.length === 0) return []
  const isOpen = ({ eventDateTime, eventRecordStatus, isUnidentified }: ELDEvent) =>
    isUnidentified &&
    eventRecordStatus === Active &&
    rejected.some(event => recordEquals(event.eventDateTime, eventDateTime))
  return [
    {
      text: `Answer about unidentified driving on ${formatDay(log.date)}`,
      isIn: logs => !logs.some(other => other.eldEvents.some(isOpen)),
    },
  ]
}

/** Returns the numbers of the ELD events that were added. */
export const getAddedNumbers = (events: readonly DailyLogEvent[]) =>
  events.filter(event => event instanceof AddEldEvent).map(({ payload }) => payload.sequenceNo)

const isSameDay = (a: DailyLog, b: DailyLog) => a.date === b.date

/**
 * Returns a function that finds the described status in other logs. Describing each status is slow,
 * so only statuses of the same minute are compared.
 */
const hasStatus =
  (text: string, time: Temporal.Instant, isMeant = (_: ELDEvent) => true) =>
  (logs: DailyLogs) =>
    logs.some(log =>
      log.activeEldEvents
        .filter(event => isStatusChange(event) && isSameMinute(event.eventDateTime, time))
        .filter(isMeant)
        .some(({ eventDateTime }) => describeStatusAt(log, eventDateTime) === text),
    )
