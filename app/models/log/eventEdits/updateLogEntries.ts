/*
 * Works out what has to change in a day when a duty status event is inserted, changed or moved,
 * and returns it as an edit without modifying the day. The token and the time select one of three
 * paths. Each path first looks for reasons to refuse, and the order of these checks decides which
 * error the caller gets. After that, followUseTypes adds what the later yard moves and personal
 * conveyance need, numbered from the day's next token.
 */
import { isBefore } from 'app/core/time/instant'
import { DutyStatusEventTypes, EventSources } from 'app/models/log/dailyLogConstants'
import { getDutyStatusCode } from 'app/models/log/dailyLogUtils'
import { EditEldEventErrorTypes } from 'app/models/log/EditEldEventError'
import { EventCode } from 'app/models/log/eldEventCodes'
import {
  findEndedEvent,
  getOwnEvents,
  getStatusBefore,
  getStatusChanges,
  isClose,
  isInFuture,
  isLeadIn,
  isLocked,
  isRecordedDriving,
  isYMPC,
} from './dayRules'
import type { EditedDay, EditRefusal, EventEdit, EventEntry, ListedEvent } from './EventEdit'
import { followUseTypes } from './followUseTypes'

/** Changes the values and the time of an event. Without a token, it inserts a new event. */
export function updateLogEntries(
  day: EditedDay,
  token: number | null,
  time: Temporal.Instant,
  entry: EventEntry,
): EventEdit | EditRefusal {
  if (token === null) return insertEvent(day, time, entry)
  const event = day.events.find(event => event.token === token)
  if (!event) return EditEldEventErrorTypes.EditEventNotFound
  // An event that keeps its time may still get new values even if it is recorded driving or a yard
  // move, as long as its status stays the same. Moving such an event is refused.
  return event.time.equals(time)
    ? changeEvent(day, event, entry)
    : moveEvent(day, event, time, entry)
}

function insertEvent(day: EditedDay, time: Temporal.Instant, entry: EventEntry) {
  if (isInFuture(day, time)) return EditEldEventErrorTypes.PastCurrentTime
  if (isLocked(day, time)) return EditEldEventErrorTypes.EventTimeLocked
  if (day.events.some(event => isClose(event, { time }))) {
    return EditEldEventErrorTypes.InsertOverlapsExistingEvent
  }
  const previous = getStatusBefore(day, time)
  if (isRecordedDriving(day, previous)) return EditEldEventErrorTypes.InsertAffectsEldDrivingTime
  const events = getOwnEvents(day)
  const earlier = events.filter(event => isBefore(event.time, time))
  // A new status would end a yard move or personal conveyance that is in force at this time, so it
  // is refused.
  if (isYMPC(findEndedEvent(earlier, time) ?? previous)) {
    return EditEldEventErrorTypes.InsertAffectsYMPC
  }

  // No status is replaced here, so null lets followUseTypes read it from the next use type's own
  // codes. An inserted lead-in takes the next token and the new event the one after it: with 7 as
  // the next token, they get 7 and 8. Without a lead-in, the event gets 7.
  const { removed, inserted } = followUseTypes(events, time, null, day.nextToken)
  const event: ListedEvent = {
    ...entry,
    token: day.nextToken + inserted.length,
    time,
    eventCodes: toCodes(entry),
    eventType: DutyStatusEventTypes.DutyStatusChange,
    eventSource: EventSources.Driver,
    originalEventSource: EventSources.Driver,
    originalEventDutyStatus: entry.dutyStatus,
  }
  return { removed, inserted: [...inserted, event], event }
}

function changeEvent(day: EditedDay, event: ListedEvent, entry: EventEntry) {
  if (isLocked(day, event.time)) return EditEldEventErrorTypes.EventTimeLocked
  // With the same status, the later events aren't affected. The codes must stay as they are,
  // because toCodes would turn a yard move into normal use.
  if (entry.dutyStatus === event.dutyStatus) {
    const edited = { ...event, ...entry }
    return { removed: [], inserted: [], edited, event: edited }
  }
  if (isRecordedDriving(day, event)) return EditEldEventErrorTypes.ChangeEldDrivingEvent
  if (isYMPC(event)) return EditEldEventErrorTypes.ChangeYMPCEvent
  if (isLeadIn(day, event)) return EditEldEventErrorTypes.TimeChangeAffectsYMPCTime
  const edited = { ...event, ...entry, eventCodes: toCodes(entry) }
  // The old status is passed on, because later use types were recorded on top of it. If off duty
  // at 9:00 becomes on duty and personal conveyance starts at 10:00, an off-duty event is inserted
  // 100 ms before 10:00.
  return {
    ...followUseTypes(getOwnEvents(day), event.time, event.dutyStatus, day.nextToken),
    edited,
    event: edited,
  }
}

function moveEvent(day: EditedDay, event: ListedEvent, time: Temporal.Instant, entry: EventEntry) {
  if (isInFuture(day, time)) return EditEldEventErrorTypes.PastCurrentTime
  if (isLocked(day, event.time) || isLocked(day, time)) {
    return EditEldEventErrorTypes.EventTimeLocked
  }
  if (isRecordedDriving(day, event)) return EditEldEventErrorTypes.ChangeEldDrivingEvent
  if (isYMPC(event)) return EditEldEventErrorTypes.ChangeYMPCEvent

  const isBack = isBefore(time, event.time)
  const [start, end] = isBack ? [time, event.time] : [event.time, time]
  // Both ends count, so an event exactly at the new time is also passed over. The moved event
  // itself is left out.
  const isBetween = (other: ListedEvent) =>
    other !== event && !isBefore(other.time, start) && !isBefore(end, other.time)
  const between = getStatusChanges(day).filter(isBetween)
  const first = between.at(0)
  const ownEvents = getOwnEvents(day)
  // If the event moves back to just before another status change, that change stands in for the
  // previous status and for the event that is ended, so the checks below apply to it.
  const follower = isBack && first && isClose(first, { time }) ? first : null
  const previous = follower ?? getStatusBefore(day, start)
  const earlier = ownEvents.filter(other => isBefore(other.time, start))
  const ended = follower ?? findEndedEvent(earlier, start) ?? previous
  // One such event is enough to refuse the move. Whether it is recorded driving decides between
  // the two errors below.
  const affected = between.find(other => isRecordedDriving(day, other) || isYMPC(other))
  if ([previous, affected].some(status => status && isRecordedDriving(day, status))) {
    return EditEldEventErrorTypes.TimeChangeAffectsEldDrivingTime
  }
  if (affected || isYMPC(ended) || isLeadIn(day, event)) {
    return EditEldEventErrorTypes.TimeChangeAffectsYMPCTime
  }

  // Everything of the driver's own that the event passes over is removed, not only status changes.
  // followUseTypes must see the day without these events and without the moved one.
  const removed = ownEvents.filter(isBetween)
  const rest = ownEvents.filter(other => other !== event && !removed.includes(other))
  // If an event moves back from 10:00 to 9:00 with the same status, that status still applies
  // after 10:00, so later use types need nothing.
  const isSameAfter = isBack && entry.dutyStatus === event.dutyStatus
  const followUp = isSameAfter
    ? { removed: [], inserted: [] }
    : followUseTypes(rest, time, isBack ? event.dutyStatus : null, day.nextToken)
  const edited = { ...event, ...entry, time, eventCodes: toCodes(entry) }
  // removesOthers covers only the events that were passed over, not the use types that
  // followUseTypes removes.
  return {
    removed: [...removed, ...followUp.removed],
    inserted: followUp.inserted,
    edited,
    event: edited,
    isTrial: true,
    removesOthers: removed.length > 0,
  }
}

const toCodes = ({ dutyStatus }: EventEntry) => ({
  type: EventCode.UseTypeChange.Normal,
  status: getDutyStatusCode(dutyStatus),
})
