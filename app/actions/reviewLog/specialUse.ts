import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { repeatSituation } from 'app/actions/eld/eventValues'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { DuplicateEventThreshold, DutyStatus } from 'app/models/log/dailyLogConstants'
import { EventCode, EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import { DailyLog, type ELDEvent, ELDEvents } from 'app/models/ModelRegistry'
import { recordEquals } from 'app/models/recordEquals'
import { addUseTypeChange, type EventValues, repeatEvent, replaceEvent } from './recording'

/**
 * An event that the driver reclassifies. `stored` is the event as it was in the log, and `event`
 * its new version.
 */
interface Reclassification {
  updater: DailyLogUpdater
  date: string
  log: DailyLog
  stored: ELDEvent
  event: ELDEvent
  from: DutyStatus
  to: DutyStatus
}

const { DriverEdit } = EventRecordOrigin
const { DutyStatusChange, UseTypeChange } = EventType
const { Normal, APU, YardMoves } = EventCode.UseTypeChange

const useTypes: Record<string, number> = {
  [DutyStatus.Driving]: Normal,
  [DutyStatus.PersonalConveyance]: APU,
  [DutyStatus.YardMove]: YardMoves,
}

/** The time between a use type change and the duty status that belongs to it. */
const gapMs = 100

const logger = getLogger('app.actions.reviewLog')

/** Starts the special use type right before the event. */
export function beginSpecialUse(change: Reclassification) {
  const { updater, date, stored, event, to } = change
  const subject = `driving event #${stored.sequenceNo} on ${date} to ${to}`
  const eventCode = useTypes[to]
  const previous =
    findAtSameTime(change).findLast(
      other => other.sequenceNo! < stored.sequenceNo! && other.eventType === UseTypeChange,
    ) ?? DailyLog.findLastEvent(updater.dailyLogs, event.eventDateTime, changesStatus)
  const distance = previous ? getDistance(previous, event) : Number.POSITIVE_INFINITY
  if (previous?.eventType === UseTypeChange && distance < DuplicateEventThreshold * 1000) {
    const previousDate = findDate(updater, previous)
    replaceEvent(updater, previousDate, previous, { eventCode })
    logger.debug(
      `Updated use type event #${previous.sequenceNo} on ${previousDate} to ${eventCode} when reclassifying ${subject}.`,
    )
    return
  }
  const eventDateTime = event.eventDateTime.subtract({ milliseconds: getGap(distance) })
  const added = addUseTypeChange(updater, { ...repeatSituation(event), eventCode, eventDateTime })
  logger.debug(
    `Inserted use type event with code ${eventCode} at ${eventDateTime} on ${added.date} when reclassifying ${subject}.`,
  )
}

/**
 * Returns to the normal use type before the next duty status, unless the use type changes anyway.
 */
export function endSpecialUse(change: Reclassification) {
  const { updater, date, stored, event, to } = change
  const subject = `driving event #${stored.sequenceNo} on ${date} to ${to}`
  const introduction = `When reclassifying ${subject}, there is`
  const next = DailyLog.findNextEvent(updater.dailyLogs, event.eventDateTime, changesStatus)
  const distance = next ? getDistance(event, next) : Number.POSITIVE_INFINITY
  const isUseType = next?.eventType === UseTypeChange
  const describeNext = () =>
    `an existing use type event #${next?.sequenceNo} with code ${next?.eventCode}`

  const followers = findAtSameTime(change).filter(other => other.sequenceNo! > stored.sequenceNo!)
  const sameTime = followers.find(other => other.eventType === DutyStatusChange)
  // The event's new version was added after these events. Record them again, so that they come
  // after it.
  for (const follower of followers) repeatEvent(updater, date, follower)
  if (followers.some(({ eventType }) => eventType === UseTypeChange)) return
  if (sameTime) {
    logger.debug(
      `${introduction} another duty status event #${sameTime.sequenceNo} with code ${sameTime.eventCode} at the same time.`,
    )
    if (isUseType && distance < DuplicateEventThreshold * 1000) {
      logger.debug(
        `${introduction} ${describeNext()} at ${next.eventDateTime} that closely follows the driving event.`,
      )
      return
    }
  } else if (!next) {
    logger.debug(`${introduction} no duty status or use type change event after it.`)
    return
  } else if (isUseType) {
    logger.debug(
      `${introduction} ${describeNext()} following the driving event and before any other duty status event.`,
    )
    return
  }

  const gap = getGap(distance)
  const source = sameTime ?? next!
  const added = addUseTypeChange(updater, {
    ...repeatSituation(source),
    eventCode: Normal,
    eventDateTime: source.eventDateTime.add({ milliseconds: sameTime ? gap : -gap }),
  })
  const place = next
    ? `between the driving event and the next event #${next.sequenceNo} of type ${next.eventType}`
    : 'after the driving event'
  logger.debug(
    `Inserted normal use type event at ${added.payload.eventDateTime} on ${added.date} ${place} when reclassifying ${subject}.`,
  )
}

/** Changes the special use type that started with the event to another one. */
export function changeSpecialUse(
  { updater, date, stored, event, from, to }: Reclassification,
  vehicle: EventValues,
) {
  const reclassifying = `reclassifying event from ${from} to ${to} but`
  const subject = `the duty status event #${stored.sequenceNo} on ${date}`
  const previous = DailyLog.findLastEvent(
    updater.dailyLogs,
    event.eventDateTime,
    other => other.isActiveForDriver && other.eventType === UseTypeChange,
  )
  assert(
    previous,
    `reclassifyDutyStatusEvent: ${reclassifying} no use type change event was found in front of ${subject}.`,
  )
  const { sequenceNo, eventCode, eventDateTime } = previous
  assert(
    eventCode === useTypes[from],
    `reclassifyDutyStatusEvent: ${reclassifying} the use type change event in front of ${subject}, #${sequenceNo} at ${eventDateTime}, is of code ${eventCode} instead of ${useTypes[from]} as expected.`,
  )
  const previousDate = findDate(updater, previous)
  replaceEvent(updater, previousDate, previous, { ...vehicle, eventCode: useTypes[to] })
  logger.debug(
    `Updated use type event #${sequenceNo} on ${previousDate} to ${useTypes[to]} when reclassifying duty status event #${stored.sequenceNo} on ${date} from ${from} to ${to}.`,
  )
  keepStatusAfter(updater, stored, event)
}

/**
 * Keeps the duty status after special use that has ended with a power cycle. That only records a
 * use type change, so the duty status of the special use continues. Without an event of its own, a
 * night's rest after personal conveyance would become work.
 */
function keepStatusAfter(updater: DailyLogUpdater, stored: ELDEvent, event: ELDEvent) {
  const findNext = ({ eventDateTime }: ELDEvent) =>
    DailyLog.findNextEvent(updater.dailyLogs, eventDateTime, changesStatus)
  const end = findNext(event)
  if (end?.eventType !== UseTypeChange || stored.eventCode === event.eventCode) return
  const next = findNext(end)
  const distance = next ? getDistance(end, next) : Number.POSITIVE_INFINITY
  if (next?.eventType === DutyStatusChange && distance < DuplicateEventThreshold * 1000) return
  const eventDateTime = end.eventDateTime.add({ milliseconds: getGap(distance) })
  const { date } = updater.getOrCreateDailyLogForTime(eventDateTime)
  const values = { ...repeatSituation(end), eventCode: stored.eventCode, eventDateTime }
  const added = new ELDEvents.DutyStatusChange({ ...values, eventRecordOrigin: DriverEdit })
  updater.addEldEvent(date, added)
}

/** Returns the other status changes at the time of the event, as they were in the log before. */
const findAtSameTime = ({ log, stored }: Reclassification) =>
  log.activeEldEvents.filter(
    other =>
      other !== stored &&
      changesStatus(other) &&
      recordEquals(other.eventDateTime, stored.eventDateTime),
  )

const changesStatus = ({ isActiveForDriver, eventType }: ELDEvent) =>
  isActiveForDriver && (eventType === DutyStatusChange || eventType === UseTypeChange)

/**
 * Returns the gap for events at this distance. It is shorter if the events are close together, so
 * that they keep their order.
 */
const getGap = (distance: number) => (distance > gapMs ? gapMs : Math.floor(distance / 2))

const getDistance = (a: ELDEvent, b: ELDEvent) =>
  b.eventDateTime.epochMilliseconds - a.eventDateTime.epochMilliseconds

const findDate = (updater: DailyLogUpdater, event: ELDEvent) =>
  updater.dailyLogs.find(log => log.eldEvents.includes(event))!.date
