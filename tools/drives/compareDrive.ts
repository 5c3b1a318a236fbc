import { EventCode, EventType } from 'app/models/log/eldEventCodes'
import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import type { Truck } from 'simulation/truck/Truck'

/** A shorter one may count as driving. */
const longestHaltMs = 5 * 60_000

/**
 * Holds what the logs of its drivers have, and what is proposed for them, to what the truck did. Gives
 * seconds of driving, and how many starts of the engine are missing; fewer than none are too many.
 */
export function compareDrive(
  drivers: readonly (readonly DailyLog[])[],
  truck: Truck,
  endTime: number,
) {
  const records = drivers.flatMap(logs => {
    const events = logs
      .flatMap(log => log.eldEvents)
      .filter(event => getTime(event) >= truck.startTime)
    return [
      events.filter(event => event.isActiveForDriver),
      events.filter(event => event.isUnidentified),
    ]
  })
  const drives = records.flatMap(findDrives)

  const seconds = { missing: 0, doubled: 0, invented: 0 }
  let lastMotion = Number.NEGATIVE_INFINITY
  for (let time = truck.startTime; time < endTime; time += 1000) {
    const isMoving = truck.read(time).speed > 0
    if (isMoving) lastMotion = time
    const count = drives.filter(({ from, to }) => from <= time && time < to).length
    if (isMoving && count === 0) seconds.missing++
    if (count > 1) seconds.doubled++
    if (count > 0 && time - lastMotion > longestHaltMs) seconds.invented++
  }

  const starts = truck
    .getEvents(truck.startTime - 1, endTime)
    .filter(({ kind }) => kind === 'engineOn')
  const recordedStarts = records.flat().filter(isEngineStart)
  return { ...seconds, missedStarts: starts.length - recordedStarts.length }
}

function findDrives(events: readonly ELDEvent[]) {
  const statuses = events
    .filter(({ eventType }) => eventType === EventType.DutyStatusChange)
    .sort((a, b) => getTime(a) - getTime(b))
  return statuses.flatMap((status, index) => {
    if (status.eventCode !== EventCode.DutyStatusChange.Driving) return []
    const next = statuses[index + 1]
    return { from: getTime(status), to: next ? getTime(next) : Number.POSITIVE_INFINITY }
  })
}

const isEngineStart = ({ eventType, eventCode }: ELDEvent) =>
  eventType === EventType.EngineStartStop && eventCode === EventCode.EngineStartStop.PowerUp

const getTime = ({ eventDateTime }: ELDEvent) => eventDateTime.epochMilliseconds
