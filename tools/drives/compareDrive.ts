import { getOriginalSourceEvent } from 'app/models/log/dailyLogUtils'
import { EventCode, EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import type { Truck } from 'simulation/truck/Truck'

const { PowerUp, PowerUpReducedLocationPrecision, PowerDown, PowerDownReducedLocationPrecision } =
  EventCode.EngineStartStop

/** In milliseconds since the epoch. */
export interface Span {
  from: number
  to: number
}

/** A shorter one may count as driving. */
const longestHaltMs = 5 * 60_000

/**
 * Holds what the logs of its drivers have, and what is proposed for them, to what the truck did. Gives
 * seconds of driving, and how often the engine's starts and stops are missing; if less than never, they
 * are too many.
 * What the driver has chosen counts as well: a special use, and any status while there was no link.
 */
export function compareDrive(
  drivers: readonly (readonly DailyLog[])[],
  truck: Truck,
  endTime: number,
  losses: readonly Span[] = [],
) {
  const records = drivers.flatMap(logs => {
    const events = logs
      .flatMap(log => log.eldEvents)
      .filter(event => getTime(event) >= truck.startTime)
    return [
      events.filter(event => event.isActiveForDriver),
      // Two proposals can overlap by a moment; the events of each have been numbered together.
      events.filter(event => event.isUnidentified).sort((a, b) => a.sequenceNo! - b.sequenceNo!),
    ]
  })
  const drives = records.flatMap(findDrives)
  const chosen = records.flatMap(events => [
    ...findSpecialUses(events),
    ...losses.flatMap(loss => [...findChoices(events, loss), ...findTypedDrives(events, loss)]),
  ])

  const seconds = { missing: 0, doubled: 0, invented: 0 }
  let lastMotion = Number.NEGATIVE_INFINITY
  for (let time = truck.startTime; time < endTime; time += 1000) {
    const isNow = ({ from, to }: Span) => from <= time && time < to
    const isMoving = truck.read(time).speed > 0
    if (isMoving) lastMotion = time
    const count = drives.filter(isNow).length
    if (isMoving && count === 0 && !chosen.some(isNow)) seconds.missing++
    if (count > 1) seconds.doubled++
    if (count > 0 && time - lastMotion > longestHaltMs) seconds.invented++
  }

  const kinds = truck.getEvents(truck.startTime - 1, endTime).map(({ kind }) => kind)
  const codes = records
    .flat()
    .filter(({ eventType }) => eventType === EventType.EngineStartStop)
    .map(({ eventCode }) => eventCode)
  const countMissed = (expected: string, ...recorded: number[]) =>
    kinds.filter(kind => kind === expected).length -
    codes.filter(code => recorded.includes(code)).length
  const missed = [
    countMissed('engineOn', PowerUp, PowerUpReducedLocationPrecision),
    countMissed('engineOff', PowerDown, PowerDownReducedLocationPrecision),
  ]
  return { seconds, missed }
}

/** Those that were recorded: what the driver has typed in proves nothing. */
const findDrives = (events: readonly ELDEvent[]) =>
  findSpans(
    events,
    EventType.DutyStatusChange,
    event => isDriving(event) && !isTyped(getOriginalSourceEvent(event, events)),
  )

/** Nobody is asked later about a drive that the log has, even if the driver has typed it in. */
const findTypedDrives = (events: readonly ELDEvent[], loss: Span) =>
  findSpans(events, EventType.DutyStatusChange, event => isDriving(event) && isTyped(event)).map(
    ({ from, to }) => ({ from: Math.max(from, loss.from), to: Math.min(to, loss.to) }),
  )

const findSpecialUses = (events: readonly ELDEvent[]) =>
  findSpans(
    events,
    EventType.UseTypeChange,
    ({ eventCode }) => eventCode !== EventCode.UseTypeChange.Normal,
  )

/** Until the link is back nobody sees that the truck moves. */
const findChoices = (events: readonly ELDEvent[], { from, to }: Span) =>
  events
    .filter(isTyped)
    .filter(event => from <= getTime(event) && getTime(event) < to)
    .map(event => ({ from: getTime(event), to }))

/** Each event that passes the test lasts until the next of its type. */
function findSpans(
  events: readonly ELDEvent[],
  type: number,
  test: (event: ELDEvent) => boolean,
): Span[] {
  const changes = events.filter(({ eventType }) => eventType === type)
  return changes.flatMap((change, index) => {
    const next = changes[index + 1]
    const to = next ? getTime(next) : Number.POSITIVE_INFINITY
    return test(change) ? [{ from: getTime(change), to }] : []
  })
}

const isDriving = ({ eventCode }: ELDEvent) => eventCode === EventCode.DutyStatusChange.Driving

const isTyped = ({ eventRecordOrigin }: ELDEvent) =>
  eventRecordOrigin === EventRecordOrigin.DriverEdit

const getTime = ({ eventDateTime }: ELDEvent) => eventDateTime.epochMilliseconds
