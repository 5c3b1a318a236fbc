import { isBefore } from 'app/core/time/instant'
import {
  DutyStatus,
  DutyStatusEventTypes,
  EventSources,
  LogIssueTypes,
} from 'app/models/log/dailyLogConstants'
import {
  type ConvertedAssignment,
  type ConvertedDailyLog,
  type DutyStatusEvent,
  mapDutyStatus,
  sortLogEntries,
} from 'app/models/log/dailyLogUtils'
import { EventCode } from 'app/models/log/eldEventCodes'
import { includesTime, isAccepted, type Reviewed } from './reviewed'

type Days = readonly ConvertedDailyLog[]
type Events = readonly DutyStatusEvent[]

/** The days, oldest first, with the driving that is accepted so far. Unchanged ones stay the same. */
export function assignAcceptedEvents(
  days: Days,
  assignments: readonly Reviewed<ConvertedAssignment>[],
): Days {
  const accepted = assignments.filter(isAccepted)
  // What begins within the last moment of a day belongs to the next one.
  const begun: DutyStatusEvent[] = []
  const assigned = days.map(day =>
    accepted.reduce(
      (changed, assignment, index) => assign(changed, assignment, accepted.slice(0, index), begun),
      day,
    ),
  )
  const preview: ConvertedDailyLog[] = []
  for (const [index, day] of assigned.entries()) {
    const added = begun.filter(({ time }) => includesTime(day, time))
    const previous = preview.at(-1)
    let changed = day
    if (added.length > 0) {
      const dutyStatusEvents = sortLogEntries([...day.dutyStatusEvents, ...added])
      changed = { ...changed, dutyStatusEvents }
    }
    if (previous && previous !== days[index - 1])
      changed = { ...changed, ...continueAfter(previous) }
    preview.push(changed)
  }
  return preview
}

function assign(
  day: ConvertedDailyLog,
  assignment: ConvertedAssignment,
  earlier: readonly ConvertedAssignment[],
  begun: DutyStatusEvent[],
): ConvertedDailyLog {
  const overlapped = assignment.overlappedEvents[day.date] ?? []
  const assigned = assignment.dutyStatusEvents[day.date] ?? []
  if (overlapped.length === 0 && assigned.length === 0) return day
  // Of two that overlap, the one accepted last counts in their common time.
  const replaced = earlier
    .flatMap(({ dutyStatusEvents }) => dutyStatusEvents[day.date] ?? [])
    .filter(event => isDuring(event, assignment))
  const numbers = [...overlapped, ...replaced].map(({ sequenceNo }) => sequenceNo ?? null)
  const events = clear(day.dutyStatusEvents, numbers, assignment, begun)
  const dutyStatusEvents =
    assignment.type === LogIssueTypes.UnidentifiedRecords
      ? assume(events, assigned, assignment)
      : insert(events, assigned, assignment, day)
  return { ...day, dutyStatusEvents }
}

const isDuring = (
  { time }: DutyStatusEvent,
  { drivingStartTime: start, drivingEndTime: end }: ConvertedAssignment,
) => start !== null && end !== null && !isBefore(time, start) && !isBefore(end, time)

/** Takes away what the driver had recorded in the time of the driving, but for special use. */
function clear(
  events: Events,
  overlapped: readonly (number | null)[],
  { protectedEvents, replacementDrivingEvents, newDrivingEvents }: ConvertedAssignment,
  begun: DutyStatusEvent[],
): Events {
  return events.flatMap(event => {
    const sequenceNo = event.sequenceNo ?? null
    if (replacementDrivingEvents.includes(sequenceNo)) return { ...event, ...assumedDriving }
    if (newDrivingEvents.includes(sequenceNo)) {
      begun.push({
        time: event.time.add({ milliseconds: 100 }),
        eventType: DutyStatusEventTypes.DutyStatusChange,
        eventCodes: { type: UseTypeChange.Normal, status: DutyStatusChange.Driving },
        location: null,
        notes: null,
        ...assumedDriving,
      })
    }
    const stays = protectedEvents.includes(sequenceNo) || !overlapped.includes(sequenceNo)
    return stays ? event : []
  })
}

/** Unidentified driving is in the log already, and becomes the driver's. */
function assume(events: Events, assigned: Events, assignment: ConvertedAssignment): Events {
  return events.map(event => {
    const isAssigned = assigned.some(({ sequenceNo }) => sequenceNo === event.sequenceNo)
    if (!isAssigned || isOverridden(event, assignment)) return event
    const { status, type } = event.eventCodes
    return { ...event, isUnidentified: false, dutyStatus: mapDutyStatus(status, type) }
  })
}

/** The co-driver's events come in, with the use type that the driver's log has at their time. */
function insert(
  events: Events,
  assigned: Events,
  assignment: ConvertedAssignment,
  day: ConvertedDailyLog,
): Events {
  const added = assigned.filter(event => !isOverridden(event, assignment))
  let { type }: DutyStatusEvent['eventCodes'] = day.initialDutyStatusEventCodes
  return sortLogEntries([...events, ...added]).map(event => {
    if (added.includes(event)) {
      const { status } = event.eventCodes
      return { ...event, eventCodes: { type, status }, dutyStatus: mapDutyStatus(status, type) }
    }
    if (!event.isUnidentified) type = event.eventCodes.type
    return event
  })
}

/** The first and the last event don't count where special use is in force at their time. */
function isOverridden(
  { sequenceNo }: DutyStatusEvent,
  { startDSEvent, endDSEvent }: ConvertedAssignment,
) {
  const limit = [startDSEvent, endDSEvent].find(limit => limit?.eventSequenceNo === sequenceNo)
  return limit?.overridden ?? false
}

/** What a day begins with when the one before has changed. */
function continueAfter(previous: ConvertedDailyLog): Partial<ConvertedDailyLog> {
  const last = previous.dutyStatusEvents.findLast(event => !event.isUnidentified)
  return {
    initialDutyStatus: last?.dutyStatus ?? previous.initialDutyStatus,
    initialDutyStatusSource: last
      ? (last.originalEventSource ?? null)
      : previous.initialDutyStatusSource,
    initialDSSourceEventDutyStatus: last
      ? (last.originalEventDutyStatus ?? DutyStatus.Invalid)
      : previous.initialDSSourceEventDutyStatus,
  }
}

const { UseTypeChange, DutyStatusChange } = EventCode

const assumedDriving = {
  dutyStatus: DutyStatus.Driving,
  eventSource: EventSources.Assumed,
  originalEventSource: EventSources.Assumed,
  originalEventDutyStatus: DutyStatus.Driving,
  isUnidentified: false,
}
