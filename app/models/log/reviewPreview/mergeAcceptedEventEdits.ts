import { EditEldEventTypes } from 'app/models/log/changeRequestConstants'
import { LogIssueStatus } from 'app/models/log/dailyLogConstants'
import type {
  ConvertedDailyLog,
  ConvertedEventEdit,
  DutyStatusEvent,
} from 'app/models/log/dailyLogUtils'
import { followCodes } from './followCodes'
import { includesTime, isAccepted, type Reviewed } from './reviewed'

type Events = readonly DutyStatusEvent[]

/** Returns the day with the carrier's edits that have been accepted so far. */
export function mergeAcceptedEventEdits(
  day: ConvertedDailyLog,
  edits: readonly Reviewed<ConvertedEventEdit>[],
): ConvertedDailyLog {
  const accepted = edits.filter(isAccepted)
  if (accepted.length === 0) return day
  const events = accepted.reduce((list, edit) => merge(list, edit, day), day.dutyStatusEvents)
  // Events at the same time keep their order, so an edited event stays in the place of its source.
  const sorted = events.toSorted((a, b) => Temporal.Instant.compare(a.time, b.time))
  return { ...day, dutyStatusEvents: followCodes(sorted, day) }
}

/** Returns the event that an edit asks for, with the duty status that it would have in the log. */
export function getRequestedEvent(day: ConvertedDailyLog, edit: ConvertedEventEdit) {
  const { eldEvent } = edit
  const merged = mergeAcceptedEventEdits(day, [{ ...edit, status: LogIssueStatus.Accepted }])
  return (
    merged.dutyStatusEvents.find(({ sequenceNo }) => sequenceNo === eldEvent?.sequenceNo) ??
    eldEvent
  )
}

function merge(events: Events, edit: ConvertedEventEdit, day: ConvertedDailyLog): Events {
  const { editEventType, sourceEventSeqNo, eldEvent } = edit
  if (editEventType === EditEldEventTypes.CREATE_EVENT) {
    return eldEvent && includesTime(day, eldEvent.time) ? [...events, eldEvent] : events
  }
  const replacement = editEventType === EditEldEventTypes.EDIT_EVENT && eldEvent ? [eldEvent] : []
  return events.flatMap(event => (event.sequenceNo === sourceEventSeqNo ? replacement : event))
}
