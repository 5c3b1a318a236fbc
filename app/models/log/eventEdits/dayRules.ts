import { isBefore } from 'app/core/time/instant'
import {
  DuplicateEventThreshold,
  DutyStatus,
  DutyStatusEventTypes,
} from 'app/models/log/dailyLogConstants'
import { type DutyStatusEvent, isEldDriving } from 'app/models/log/dailyLogUtils'
import { DailyLog } from 'app/models/ModelRegistry'
import type { EditedDay, ListedEvent } from './EventEdit'

type Status = Pick<DutyStatusEvent, 'dutyStatus' | 'eventCodes'>
type Origin = Pick<DutyStatusEvent, 'originalEventSource' | 'originalEventDutyStatus'>
type Timed = { time: Temporal.Instant }

const { DutyStatusChange, UseTypeChange } = DutyStatusEventTypes

export const isYMPC = ({ dutyStatus }: Pick<Status, 'dutyStatus'>) =>
  dutyStatus === DutyStatus.YardMove || dutyStatus === DutyStatus.PersonalConveyance

/** Returns true if two events are so close that one could be mistaken for the other. */
export const isClose = (a: Timed, b: Timed) =>
  Math.abs(a.time.epochMilliseconds - b.time.epochMilliseconds) < DuplicateEventThreshold * 1000

export const isLocked = ({ logs }: EditedDay, time: Temporal.Instant) =>
  DailyLog.isLockedAtTime(logs, time)

/**
 * Returns true if a time is in the future for both the phone and the log. Their clocks may differ.
 */
export const isInFuture = ({ now }: EditedDay, time: Temporal.Instant) =>
  isBefore(now, time) && isBefore(Temporal.Now.instant(), time)

/**
 * Returns the driver's own events. Unidentified driving belongs to no driver until one accepts it,
 * so edits don't affect it.
 */
export const getOwnEvents = ({ events }: Pick<EditedDay, 'events'>) =>
  events.filter(event => !event.isUnidentified)

export const getStatusChanges = (day: Pick<EditedDay, 'events'>) =>
  getOwnEvents(day).filter(event => event.eventType === DutyStatusChange)

/** Returns the status in force right before a time, and who recorded it. */
export function getStatusBefore(day: EditedDay, time: Temporal.Instant): Status & Origin {
  const { log } = day
  return (
    getStatusChanges(day).findLast(event => isBefore(event.time, time)) ?? {
      dutyStatus: log.initialDutyStatus,
      eventCodes: log.initialDutyStatusEventCodes,
      originalEventSource: log.initialDutyStatusSource,
      originalEventDutyStatus: log.initialDSSourceEventDutyStatus,
    }
  )
}

/**
 * Returns the event whose status ends at the given time, when another event starts. A use type
 * right before that time was recorded together with the new event, so it is skipped. All other use
 * types count, because a power cycle ends personal conveyance with nothing but a use type.
 */
export const findEndedEvent = (earlier: readonly ListedEvent[], time: Temporal.Instant) =>
  earlier.findLast(event => event.eventType !== UseTypeChange || !isClose(event, { time }))

export const isRecordedDriving = (day: EditedDay, status: Status & Origin) =>
  isEldDriving(status, day.isELogging)

/**
 * Returns true if a yard move or personal conveyance starts right after the event and keeps its
 * duty status.
 */
export function isLeadIn(day: EditedDay, event: ListedEvent) {
  const events = getOwnEvents(day)
  const next = events[events.findIndex(({ token }) => token === event.token) + 1]
  return (
    !isYMPC(event) &&
    next !== undefined &&
    isClose(event, next) &&
    isYMPC(next) &&
    next.eventType === UseTypeChange &&
    next.eventCodes.status === event.eventCodes.status
  )
}
