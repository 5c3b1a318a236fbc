import { isBefore } from 'app/core/time/instant'
import {
  DutyStatus,
  DutyStatusEventTypes,
  EventSources,
  LogIssueTypes,
} from 'app/models/log/dailyLogConstants'
import {
  type ConvertedAssignment,
  type DutyStatusEvent,
  findContinuedDriving,
  sortLogEntries,
} from 'app/models/log/dailyLogUtils'
import { EventCode } from 'app/models/log/eldEventCodes'
import { type Days, followDays } from './followDays'
import { includesTime, isAccepted, type Reviewed } from './reviewed'

type Events = readonly DutyStatusEvent[]

/**
 * Returns the days, oldest first, with the driving that has been accepted so far. Unchanged days
 * stay the same objects.
 */
export function assignAcceptedEvents(
  days: Days,
  assignments: readonly Reviewed<ConvertedAssignment>[],
): Days {
  const accepted = assignments.filter(isAccepted)
  // Add new events at the end, because an event right after the last moment of a day belongs to the
  // next day.
  const begun: DutyStatusEvent[] = []
  const assigned = accepted.reduce(
    (current, assignment, index) => assign(current, assignment, accepted.slice(0, index), begun),
    days,
  )
  const changed = assigned.map(day => {
    const added = begun.filter(({ time }) => includesTime(day, time))
    return added.length > 0
      ? { ...day, dutyStatusEvents: sortLogEntries([...day.dutyStatusEvents, ...added]) }
      : day
  })
  return followDays(days, changed)
}

function assign(
  days: Days,
  accepted: ConvertedAssignment,
  earlier: readonly ConvertedAssignment[],
  begun: DutyStatusEvent[],
): Days {
  const { conveyanceEnd, drivingEndTime: end } = accepted
  if (conveyanceEnd) begun.push(createConveyanceEnd(conveyanceEnd))
  // The driving that continues may come from an assignment that was accepted earlier.
  const drivenOn = end && findContinuedDriving(days, end)
  const assignment = { ...accepted, drivenOn }
  const isStop = ({ time, eventCodes }: DutyStatusEvent) =>
    drivenOn && eventCodes.status !== DutyStatusChange.Driving && !isBefore(time, end)
  return days.map(day => {
    const overlapped = assignment.overlappedEvents[day.date] ?? []
    const assigned = assignment.dutyStatusEvents[day.date] ?? []
    if (overlapped.length === 0 && assigned.length === 0) return day
    // If two assignments overlap, the one accepted last counts for the time that they share.
    const replaced = earlier
      .flatMap(({ dutyStatusEvents }) => dutyStatusEvents[day.date] ?? [])
      .filter(event => isDuring(event, assignment))
    const numbers = [...overlapped, ...replaced].map(({ sequenceNo }) => sequenceNo ?? null)
    const events = clear(day.dutyStatusEvents, numbers, assignment, begun)
    const added = assigned.filter(event => !isOverridden(event, assignment) && !isStop(event))
    const dutyStatusEvents =
      assignment.type === LogIssueTypes.UnidentifiedRecords
        ? assume(events, added)
        : sortLogEntries([...events, ...added])
    return { ...day, dutyStatusEvents }
  })
}

const isDuring = (
  { time }: DutyStatusEvent,
  { drivingStartTime: start, drivingEndTime: end }: ConvertedAssignment,
) => start !== null && end !== null && !isBefore(time, start) && !isBefore(end, time)

/**
 * Removes what the driver recorded during the accepted driving, except for personal conveyance and
 * yard moves.
 */
function clear(
  events: Events,
  overlapped: readonly (number | null)[],
  { protectedEvents, replacementDrivingEvents, newDrivingEvents, drivenOn }: ConvertedAssignment,
  begun: DutyStatusEvent[],
): Events {
  const kept = [...protectedEvents, drivenOn?.sequenceNo]
  return events.flatMap(event => {
    const sequenceNo = event.sequenceNo ?? null
    if (replacementDrivingEvents.includes(sequenceNo)) return { ...event, ...assumedDriving }
    if (newDrivingEvents.includes(sequenceNo)) {
      const time = event.time.add({ milliseconds: 100 })
      begun.push({ time, location: null, notes: null, ...assumedDriving })
    }
    return kept.includes(sequenceNo) || !overlapped.includes(sequenceNo) ? event : []
  })
}

/** Marks unidentified driving, which is already in the log, as the driver's own. */
const assume = (events: Events, assigned: Events) =>
  events.map(event => {
    const own = assigned.find(({ sequenceNo }) => sequenceNo === event.sequenceNo)
    return own ? { ...own, isUnidentified: false } : event
  })

/**
 * Returns true for the first or last event of the driving if a special use is in force at its time.
 * Such an event doesn't count.
 */
function isOverridden(
  { sequenceNo }: DutyStatusEvent,
  { startDSEvent, endDSEvent }: ConvertedAssignment,
) {
  const limit = [startDSEvent, endDSEvent].find(limit => limit?.eventSequenceNo === sequenceNo)
  return limit?.overridden ?? false
}

const { UseTypeChange, DutyStatusChange } = EventCode

/** Creates the event that ends personal conveyance. The duty status stays as it was. */
const createConveyanceEnd = (time: Temporal.Instant): DutyStatusEvent => ({
  time,
  location: null,
  notes: null,
  eventType: DutyStatusEventTypes.UseTypeChange,
  eventCodes: { type: UseTypeChange.Normal, status: '' },
  dutyStatus: DutyStatus.OffDuty,
  eventSource: EventSources.ELD,
  isUnidentified: false,
})

const assumedDriving = {
  eventType: DutyStatusEventTypes.DutyStatusChange,
  eventCodes: { type: UseTypeChange.Normal, status: DutyStatusChange.Driving },
  dutyStatus: DutyStatus.Driving,
  eventSource: EventSources.Assumed,
  originalEventSource: EventSources.Assumed,
  originalEventDutyStatus: DutyStatus.Driving,
  isUnidentified: false,
}
