import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { getLogger } from 'app/core/logging'
import { isBefore } from 'app/core/time/instant'
import { EventType } from 'app/models/eldEventCodes'
import type { ELDEvent } from 'app/models/ModelRegistry'

const logger = getLogger('app.actions.dailyLog')

const drivingTypes: readonly (number | null)[] = [
  EventType.DutyStatusChange,
  EventType.IntermediateLog,
  EventType.UseTypeChange,
  EventType.EngineStartStop,
]

/**
 * The driver's events that go when the co-driver has the driving: those assigned and whatever else
 * was driven in their time, but not the duty status that ends it. Undefined without a duty status.
 */
export function findHandedOverEvents(
  { dailyLogs }: DailyLogUpdater,
  assigned: readonly ELDEvent[],
): { date: string; sequenceNo: number }[] | undefined {
  const times = assigned.map(event => event.eventDateTime).sort(Temporal.Instant.compare)
  const final = assigned.findLast(event => event.eventType === EventType.DutyStatusChange)
  if (!final) return undefined

  const own = dailyLogs.flatMap(({ date, activeEldEvents }) =>
    activeEldEvents.map(event => ({ date, event })),
  )
  for (const event of assigned) {
    if (own.some(item => isSameEvent(item.event, event))) continue
    logger.warn(
      `Assigned ELD event type=${event.eventType} at ${event.eventDateTime} was not found. It must have been a newly created event.`,
    )
  }
  const isAssigned = (event: ELDEvent) => assigned.some(other => isSameEvent(event, other))
  const handedOver = own.filter(({ event }) => isAssigned(event) && !isSameEvent(event, final))
  const others = own.filter(
    ({ event }) =>
      drivingTypes.includes(event.eventType) &&
      !isBefore(event.eventDateTime, times[0]) &&
      isBefore(event.eventDateTime, times.at(-1)!) &&
      !isAssigned(event),
  )
  if (others.length > 0) {
    logger.warn(
      `${others.length} active ELD events in the assigned driving time were not assigned. They were deleted from the driver's logs.`,
    )
  }
  return [...handedOver, ...others].map(({ date, event }) => ({
    date,
    sequenceNo: event.sequenceNo!,
  }))
}

/** Instants of the back-end have no more than milliseconds. */
function isSameEvent(a: ELDEvent, b: ELDEvent) {
  const distance = a.eventDateTime.epochMilliseconds - b.eventDateTime.epochMilliseconds
  return a.eventType === b.eventType && Math.abs(distance) <= 1
}
