/*
 * Lists blocks of unidentified driving from the change requests that still await an answer. Each
 * pending request is resolved to its duty status changes, which either come with the request or
 * are looked up by sequence number in the logs of the affected days. A request without a start, an
 * end or a status change yields no block.
 */
import { formatInstant, isBefore } from 'app/core/time/instant'
import {
  AssignEldEvents,
  AssignLocalEldEvents,
  AssignUnidentifiedEldEvents,
} from 'app/models/log/ChangeRequests'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import { DutyStatusChange } from 'app/models/log/ELDEvents'
import { EventCode, EventType } from 'app/models/log/eldEventCodes'
import type { ChangeRequest, DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { ReportUdBlockDutyStatusEvent, ReportUnidentifiedBlock } from '../DailyReport'
import { createFieldReader } from '../eventFields'

type LogsByDate = Readonly<Record<string, DailyLog>>

/** Returns the day's driving that the driver is still asked to accept. */
export function describeUnidentified(
  log: DailyLog,
  requests: readonly ChangeRequest[],
  byDate: LogsByDate,
  utcOffset: number,
) {
  return requests.filter(isPending).flatMap(request => {
    const { startTime, endTime } = request
    const events = findStatusChanges(request, log, byDate)
    if (!startTime || !endTime || events.length === 0) return []
    const dutyStatusEvents = events.map(event => {
      const getField = createFieldReader(event, log, utcOffset)
      return new ReportUdBlockDutyStatusEvent({
        sequenceNo: String(getField('sequenceNo')),
        eventDateTime: String(getField('eventDateTime')),
        eventCode: String(getField('eventCode')),
      })
    })
    return new ReportUnidentifiedBlock({
      startTime: formatInstant(startTime),
      endTime: formatInstant(endTime),
      dutyStatusEvents,
    })
  })
}

const isPending = ({ status }: ChangeRequest) =>
  status === ChangeRequestStatus.PENDING || status === ChangeRequestStatus.LOCALLY_OPENED

function findStatusChanges(
  request: ChangeRequest,
  log: DailyLog,
  byDate: LogsByDate,
): readonly ELDEvent[] {
  // This kind of request carries the events itself, so no log is needed.
  if (request instanceof AssignEldEvents)
    return request.payload.eldEvents.filter(isDutyStatusChange)
  const isUnidentified =
    request instanceof AssignLocalEldEvents || request instanceof AssignUnidentifiedEldEvents
  if (!isUnidentified) return []
  // Days whose log isn't in byDate are skipped.
  const logs = (request.affectedDates ?? []).map(date => byDate[date]).filter(Boolean)
  // A number that none of the logs knows leaves undefined in its place, which the check for a
  // missing start below relies on.
  const found = request.payload.eldEventSeqNos.map(sequenceNo =>
    logs.map(log => log.getEldEventBySequenceNo(sequenceNo)).find(Boolean),
  )
  const events = found.filter(event => event !== undefined).filter(isDutyStatusChange)
  // Example: the request covers numbers 41 and 42 and starts before this log does. If only 42 is
  // found, a driving event at the request's start time is put before it. If both are found,
  // nothing is added.
  const beganBefore = request.startTime && isBefore(request.startTime, log.startTime)
  // The start of the drive is in a log that the phone no longer has.
  return events.length === 1 && found.includes(undefined) && beganBefore
    ? [createDriving(request.startTime), ...events]
    : events
}

const isDutyStatusChange = ({ eventType }: ELDEvent) => eventType === EventType.DutyStatusChange

const createDriving = (eventDateTime: Temporal.Instant) =>
  new DutyStatusChange({
    sequenceNo: 0,
    eventCode: EventCode.DutyStatusChange.Driving,
    eventDateTime,
  })
