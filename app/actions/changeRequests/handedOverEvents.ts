import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { noReadings } from 'app/actions/eld/eventValues'
import { getLogger } from 'app/core/logging'
import { isBefore } from 'app/core/time/instant'
import { EventCode, EventType } from 'app/models/log/eldEventCodes'
import { DailyLog, type ELDEvent } from 'app/models/ModelRegistry'

const logger = getLogger('app.actions.dailyLog')

const drivingTypes: readonly (number | null)[] = [
  EventType.DutyStatusChange,
  EventType.IntermediateLog,
  EventType.UseTypeChange,
  EventType.EngineStartStop,
]

interface RecordedEvent {
  date: string
  event: ELDEvent
}

/**
 * Returns the events that the driver loses when the co-driver takes over the driving. These are the
 * assigned events and any other driving during their time, but not the duty status that ends it.
 * Returns undefined if no duty status is assigned.
 */
export function findHandedOverEvents(
  updater: DailyLogUpdater,
  assigned: readonly ELDEvent[],
): RecordedEvent[] | undefined {
  const times = assigned.map(event => event.eventDateTime).sort(Temporal.Instant.compare)
  const final = assigned.findLast(event => event.eventType === EventType.DutyStatusChange)
  if (!final) return undefined

  const own = getActiveEvents(updater)
  for (const event of assigned) {
    if (own.some(item => isSameEvent(item.event, event))) continue
    logger.warn(
      `Assigned ELD event type=${event.eventType} at ${event.eventDateTime} was not found. It must have been a newly created event.`,
    )
  }
  const isAssigned = (event: ELDEvent) => assigned.some(other => isSameEvent(event, other))
  const handedOver = own.filter(({ event }) => isAssigned(event) && !isSameEvent(event, final))
  const others = findDrivingEvents(updater, times[0], times.at(-1)!).filter(
    ({ event }) => !isAssigned(event),
  )
  if (others.length > 0) {
    logger.warn(
      `${others.length} active ELD events in the assigned driving time were not assigned. They were deleted from the driver's logs.`,
    )
  }
  return [...handedOver, ...others]
}

/** Returns the driver's events from one time until another that belong to driving. */
export function findDrivingEvents(
  updater: DailyLogUpdater,
  from: Temporal.Instant,
  until: Temporal.Instant,
) {
  return getActiveEvents(updater).filter(
    ({ event: { eventType, eventDateTime } }) =>
      drivingTypes.includes(eventType) &&
      !isBefore(eventDateTime, from) &&
      isBefore(eventDateTime, until),
  )
}

/**
 * Returns the event with which the rest of a drive starts, if the drive was offered while it was
 * still in progress. Returns null if the driving ended with the offered time.
 */
export function findDrivingAfter(
  { dailyLogs }: DailyLogUpdater,
  handedOver: readonly RecordedEvent[],
  end: Temporal.Instant,
) {
  const status = DailyLog.findLastEvent(
    dailyLogs,
    // The driver's own times can be more precise than those in the offer.
    end.add({ milliseconds: 1 }),
    event => event.isActiveForDriver && event.eventType === EventType.DutyStatusChange,
    true,
  )
  const goesOn =
    status?.eventCode === EventCode.DutyStatusChange.Driving &&
    handedOver.some(({ event }) => event === status)
  if (!goesOn) return null
  const { sequenceNo: sourceSequenceNo } = status
  // The truck's position and readings at that time are unknown.
  const place = { latitude: 'X', longitude: 'X', locationDescription: null }
  return status.clone({ ...noReadings, ...place, eventDateTime: end, sourceSequenceNo })
}

const getActiveEvents = ({ dailyLogs }: DailyLogUpdater): RecordedEvent[] =>
  dailyLogs.flatMap(({ date, activeEldEvents }) => activeEldEvents.map(event => ({ date, event })))

/** Compares times in milliseconds, because times from the backend aren't more precise. */
function isSameEvent(a: ELDEvent, b: ELDEvent) {
  const distance = a.eventDateTime.epochMilliseconds - b.eventDateTime.epochMilliseconds
  return a.eventType === b.eventType && Math.abs(distance) <= 1
}
