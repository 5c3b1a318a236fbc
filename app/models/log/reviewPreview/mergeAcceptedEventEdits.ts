import { EditEldEventTypes } from 'app/models/log/changeRequestConstants'
import { LogIssueStatus } from 'app/models/log/dailyLogConstants'
import {
  type ConvertedDailyLog,
  type ConvertedEventEdit,
  type DutyStatusEvent,
  sortLogEntries,
} from 'app/models/log/dailyLogUtils'
import { followCodes } from './followCodes'
import { includesTime, isAccepted, type Reviewed } from './reviewed'

type Events = readonly DutyStatusEvent[]

/** The day with the carrier's edits that are accepted so far. */
export function mergeAcceptedEventEdits(
  day: ConvertedDailyLog,
  edits: readonly Reviewed<ConvertedEventEdit>[],
): ConvertedDailyLog {
  const accepted = edits.filter(isAccepted)
  if (accepted.length === 0) return day
  const events = accepted.reduce((list, edit) => merge(list, edit, day), day.dutyStatusEvents)
  return { ...day, dutyStatusEvents: followCodes(sortLogEntries([...events]), day) }
}

/** The event that an edit asks for, with the duty status that it would have in the log. */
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
  const others = events.filter(({ sequenceNo }) => sequenceNo !== sourceEventSeqNo)
  const isReplaced = editEventType === EditEldEventTypes.EDIT_EVENT && eldEvent
  return isReplaced && others.length < events.length ? [...others, eldEvent] : others
}
