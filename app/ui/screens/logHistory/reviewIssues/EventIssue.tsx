/*
 * Shows what a change request would do to the events of a day, and tells whether the request still
 * matches that day. EventIssue separates assignments of driving time from edits by the properties
 * they have. For an edit, EventEdit looks up the event as it is now and the event as requested,
 * then draws an insertion, a deletion or a comparison of the two. isOutdated uses the same lookup,
 * so both agree on whether the source event still exists.
 */
import { EditEldEventTypes } from 'app/models/log/changeRequestConstants'
import { LogIssueTypes } from 'app/models/log/dailyLogConstants'
import type {
  ConvertedAssignment,
  ConvertedDailyLog,
  ConvertedEventEdit,
  DutyStatusEvent,
} from 'app/models/log/dailyLogUtils'
import { getRequestedEvent } from 'app/models/log/reviewPreview'
import type { LogIssue } from 'app/reducers/wizard/reviewLog'
import { LogEventBlock, LogEventBlockType, LogEventUpdateBlock } from 'app/ui/log/LogTable'

const { EventPeriod, EventPoint, EventInsertion, EventDeletion } = LogEventBlockType

interface EventIssueProps {
  issue: LogIssue
  /** The log without the requested changes. */
  day: ConvertedDailyLog
}

/** Shows the events that a change request is about. */
export function EventIssue({ issue, day }: EventIssueProps) {
  // The issue types are told apart by a property that only one of them has. An issue with neither
  // property shows nothing here.
  if ('editEventType' in issue) return <EventEdit edit={issue} day={day} />
  return 'overlappedEvents' in issue ? (
    <Assignment assignment={issue} timezone={day.timezone} />
  ) : null
}

interface AssignmentProps {
  assignment: ConvertedAssignment
  timezone: string
}

function Assignment({ assignment, timezone }: AssignmentProps) {
  const { drivingStartTime, drivingEndTime } = assignment
  // A block needs a start time, so an assignment without one is not drawn.
  if (!drivingStartTime) return null
  // An assignment covers a period, so it has an end time and an end location, unlike the single
  // events below. Its annotation is shown only for the AssignEldEvents type.
  return (
    <LogEventBlock
      eventBlockType={EventPeriod}
      timezone={timezone}
      startTime={drivingStartTime}
      endTime={drivingEndTime}
      startLocation={assignment.drivingStartLocation}
      endLocation={assignment.drivingEndLocation}
      dutyStatus={assignment.dutyStatus}
      annotation={assignment.annotation}
      showAnnotation={assignment.type === LogIssueTypes.AssignEldEvents}
    />
  )
}

interface EventEditProps {
  edit: ConvertedEventEdit
  day: ConvertedDailyLog
}

function EventEdit({ edit, day }: EventEditProps) {
  const { timezone } = day
  // This is undefined for an edit whose source event is not in the day, for instance a creation.
  const source = findSource(edit, day)
  const requested = getRequestedEvent(day, edit)
  // A creation has no source to compare with. A deletion shows the event as it is now and falls
  // back to the requested one if the source can't be found.
  switch (edit.editEventType) {
    case EditEldEventTypes.CREATE_EVENT:
      return <SingleEvent type={EventInsertion} event={requested} timezone={timezone} />
    case EditEldEventTypes.DELETE_EVENT:
      return <SingleEvent type={EventDeletion} event={source ?? requested} timezone={timezone} />
  }
  // The driver has changed the event since the request, so only show what the carrier wants.
  if (!source || !requested) {
    return <SingleEvent type={EventPoint} event={requested} timezone={timezone} />
  }
  // A request may leave out the location, duty status or notes. Null and empty values fall back to
  // the source, so that they don't look like a removal. For example, a request with just a new
  // time shows the old location on both sides.
  return (
    <LogEventUpdateBlock
      timezone={timezone}
      startTime={source.time}
      startLocation={source.location}
      dutyStatus={source.dutyStatus}
      annotation={source.notes}
      newStartTime={requested.time}
      newStartLocation={requested.location || source.location}
      newDutyStatus={requested.dutyStatus || source.dutyStatus}
      newAnnotation={requested.notes || source.notes}
    />
  )
}

interface SingleEventProps {
  type: typeof EventPoint | typeof EventInsertion | typeof EventDeletion
  /**
   * Callers pass the results of their lookups unchecked. Without an event, nothing is drawn.
   */
  event: DutyStatusEvent | null | undefined
  timezone: string
}

function SingleEvent({ type, event, timezone }: SingleEventProps) {
  if (!event) return null
  return (
    <LogEventBlock
      eventBlockType={type}
      timezone={timezone}
      startTime={event.time}
      startLocation={event.location}
      dutyStatus={event.dutyStatus}
      eventSource={event.eventSource}
      annotation={event.notes}
      showAnnotation
    />
  )
}

/**
 * The day must be the one without the requested changes, since the search is for the event that
 * the request started from.
 */
const findSource = ({ sourceEventSeqNo }: ConvertedEventEdit, day: ConvertedDailyLog) =>
  day.dutyStatusEvents.find(({ sequenceNo }) => sequenceNo === sourceEventSeqNo)

/** Returns true if the logs have changed since the request, so that it may no longer fit. */
export function isOutdated(issue: LogIssue, day: ConvertedDailyLog) {
  // A null source means that the request doesn't build on an existing event, so none can be
  // missing. The constant also narrows the type of issue for the findSource call below.
  const isEdit = 'editEventType' in issue && issue.sourceEventSeqNo !== null
  // For example, an edit of event 12 is outdated if the day has only events 10 and 11. A conflict
  // flag on the issue is enough by itself, whatever the events are.
  return issue.conflict || (isEdit && !findSource(issue, day))
}
