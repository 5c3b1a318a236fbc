import { getOriginalSourceEvent } from 'app/models/log/dailyLogUtils'
import { EventCode, EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import type { Truck } from 'simulation/truck/Truck'

const { PowerUp, PowerUpReducedLocationPrecision, PowerDown, PowerDownReducedLocationPrecision } =
  EventCode.EngineStartStop

/** Times in milliseconds since the epoch. */
export interface Span {
  from: number
  to: number
}

/** A shorter halt may count as driving. */
const longestHaltMs = 5 * 60_000

/**
 * Compares what the truck did with the logs of its drivers, including driving that they are asked
 * about. Returns seconds of wrong driving, and how many engine starts and stops are missing. A
 * negative number means that there are too many.
 * What the driver chose counts, too: a special use, and any status while the connection was lost.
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
      // Two proposals can overlap by a moment. Their numbers keep the events of each together.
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

/** Finds recorded driving. Driving that the driver typed in proves nothing. */
const findDrives = (events: readonly ELDEvent[]) =>
  findSpans(
    events,
    EventType.DutyStatusChange,
    event => isDriving(event) && !isTyped(getOriginalSourceEvent(event, events)),
  )

/** Finds driving that the driver typed in. The app doesn't ask about a drive that the log has. */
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

/**
 * Finds statuses that the driver chose without a connection. Until it is back, the app can't see
 * that the truck moves.
 */
const findChoices = (events: readonly ELDEvent[], { from, to }: Span) =>
  events
    .filter(isTyped)
    .filter(event => from <= getTime(event) && getTime(event) < to)
    .map(event => ({ from: getTime(event), to }))

/** Finds the events that pass the test. Each one lasts until the next event of its type. */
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
