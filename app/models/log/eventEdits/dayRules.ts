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

/** So close that one could be taken for the other. */
export const isClose = (a: Timed, b: Timed) =>
  Math.abs(a.time.epochMilliseconds - b.time.epochMilliseconds) < DuplicateEventThreshold * 1000

export const isLocked = ({ logs }: EditedDay, time: Temporal.Instant) =>
  DailyLog.isLockedAtTime(logs, time)

/** By the phone as well as by the log, whose clocks may differ. */
export const isToCome = ({ now }: EditedDay, time: Temporal.Instant) =>
  isBefore(now, time) && isBefore(Temporal.Now.instant(), time)

/** Until somebody accepts it, unidentified driving is nobody's status, and no edit concerns it. */
export const getOwnEvents = ({ events }: Pick<EditedDay, 'events'>) =>
  events.filter(event => !event.isUnidentified)

export const getStatusChanges = (day: Pick<EditedDay, 'events'>) =>
  getOwnEvents(day).filter(event => event.eventType === DutyStatusChange)

/** What was in force right before a time, and who recorded it. */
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
 * What an event at the time would end. A power cycle ends personal conveyance by the use type alone;
 * where a use type was recorded together with a status, both belong to the end.
 */
export const findEndedEvent = (earlier: readonly ListedEvent[], time: Temporal.Instant) =>
  earlier.findLast(event => event.eventType !== UseTypeChange || !isClose(event, { time }))

export const isRecordedDriving = (day: EditedDay, status: Status & Origin) =>
  isEldDriving(status, day.isELogging)

/** A yard move or personal conveyance begins right after the event, on its duty status. */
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
