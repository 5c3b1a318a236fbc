import { isBefore } from 'app/core/time/instant'
import type { DailyLog } from '../DailyLog'
import type { ELDEvent } from '../ELDEvents'
import { EventCode, EventType } from '../eldEventCodes'
import { isFromOtherTruck, type TruckHistory } from './isFromOtherTruck'
import type { Block } from './RecordWalk'

const { PowerUp, PowerUpReducedLocationPrecision } = EventCode.EngineStartStop
const { Logout } = EventCode.DriverLoginLogout

/** How late the phone can learn about an engine event if the connection was silent for a moment. */
const longestDelayMs = 60_000

/**
 * Returns engine events that would get lost: the log already has the drive that they belong to, but
 * not the events themselves.
 */
export function findLeftOver(
  drives: readonly Block[],
  missing: readonly Block[],
  logs: readonly DailyLog[],
) {
  const recorded = logs.flatMap(log => log.eldEvents).filter(isEngineEvent)
  const isRecorded = (event: ELDEvent) =>
    recorded.some(
      other =>
        isEngineStart(other) === isEngineStart(event) &&
        getDistance(other.eventDateTime, event.eventDateTime) < longestDelayMs,
    )
  return drives
    .flatMap(({ events }) => events)
    .filter(isEngineEvent)
    .filter(event => !missing.some(({ events }) => events.includes(event)) && !isRecorded(event))
}

/**
 * Removes the engine events of other people, who used the truck while the driver was logged out or
 * had another one. Of the events at that time, only two belong to the driver: the end of an engine
 * run that started in the log, and the start of the run that is still in progress.
 */
export function leaveOutOthers(events: readonly ELDEvent[], history: TruckHistory) {
  const recorded = history.logs.flatMap(log => log.activeEldEvents)
  const last = events.findLast(isEngineEvent)
  const own: ELDEvent[] = []
  for (const event of events) {
    const before = recorded.filter(other => !isBefore(event.eventDateTime, other.eventDateTime))
    const isOwn =
      !isEngineEvent(event) ||
      hadTruck(before, history) ||
      (isEngineStart(event) ? event === last : isRunning([...before, ...own], history))
    if (isOwn) own.push(event)
  }
  return own
}

function hadTruck(before: readonly ELDEvent[], history: TruckHistory) {
  const login = before.findLast(({ eventType }) => eventType === EventType.DriverLoginLogout)
  const last = before.findLast(event => event.vehicleInstanceId)
  const isElsewhere = login?.eventCode === Logout || (last && isFromOtherTruck(last, history))
  return before.length > 0 && !isElsewhere
}

function isRunning(before: readonly ELDEvent[], history: TruckHistory) {
  const last = before.findLast(event => isEngineEvent(event) && !isFromOtherTruck(event, history))
  return last !== undefined && isEngineStart(last)
}

const isEngineEvent = ({ eventType }: ELDEvent) => eventType === EventType.EngineStartStop

const isEngineStart = ({ eventCode }: ELDEvent) =>
  eventCode === PowerUp || eventCode === PowerUpReducedLocationPrecision

export const getDistance = (a: Temporal.Instant, b: Temporal.Instant) =>
  Math.abs(a.epochMilliseconds - b.epochMilliseconds)
