import { assert } from 'app/core/assert'
import type { Carrier } from '../profile/Carrier'
import {
  AssignEldEvents,
  type ChangeRequest,
  EditEldEvent,
  EditHeaderFields,
} from './ChangeRequests'
import { EditEldEventTypes } from './changeRequestConstants'
import { DailyLog } from './DailyLog'
import type { ELDEvent } from './ELDEvents'

type Period = Pick<Parameters<ChangeRequest['clone']>[0], 'startTime' | 'endTime' | 'affectedDates'>

/**
 * Returns the missing values of a request's time span and affected dates. `log` is the log of the
 * request's date, `logs` are all logs.
 */
export function calculateChangeRequestTimePeriodFields(
  request: ChangeRequest,
  log: DailyLog,
  logs: readonly DailyLog[],
  carrier: Carrier,
): Period {
  if (request instanceof EditHeaderFields) return { affectedDates: [request.date!] }
  if (request instanceof EditEldEvent) {
    return { startTime: getEditedTime(request, log), affectedDates: [request.date!] }
  }
  if (!(request instanceof AssignEldEvents)) return {}
  const { startTime, endTime, affectedDates } = request
  return startTime && endTime && affectedDates
    ? {}
    : getEventsPeriod(request.payload.eldEvents, logs, carrier)
}

/** Returns the time span of a request's events, and the dates of the logs that they belong to. */
export function getEventsPeriod(
  events: readonly ELDEvent[],
  logs: readonly DailyLog[],
  carrier: Carrier,
) {
  const times = events.map(event => event.eventDateTime).sort(Temporal.Instant.compare)
  const dates = times.map(time => DailyLog.getDateForTime(logs, carrier, time))
  return {
    startTime: times[0] ?? null,
    endTime: times.at(-1) ?? null,
    affectedDates: [...new Set(dates)],
  }
}

function getEditedTime({ date, payload }: EditEldEvent, log: DailyLog) {
  const { editType, sourceEventSeqNo, eldEvent } = payload
  if (editType !== EditEldEventTypes.EDIT_EVENT) return eldEvent?.eventDateTime
  const source = log.getEldEventBySequenceNo(sourceEventSeqNo)
  assert(
    source,
    `Cannot find source event with sequence number ${sourceEventSeqNo} on the date of change request ${date}.`,
  )
  return source.eventDateTime
}
