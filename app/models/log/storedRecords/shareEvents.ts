import { isBefore } from 'app/core/time/instant'
import { DailyLog } from '../DailyLog'
import { hasRecordedDrivingAt } from '../dailyLogUtils/recordedDriving'
import { isStatusChange } from '../dailyLogUtils/statusChanges'
import type { ELDEvent } from '../ELDEvents'
import { EventCode, EventRecordOrigin, EventType } from '../eldEventCodes'
import { findLeftOver, getDistance, leaveOutOthers } from './engineEvents'
import { isFromOtherTruck, type TruckHistory } from './isFromOtherTruck'
import type { Block, RecordWalk } from './RecordWalk'

type DailyLogs = readonly DailyLog[]

interface Situation extends TruckHistory {
  /** Events before this time aren't recorded. */
  earliest: Temporal.Instant
  /** When the module started to transfer its records. */
  now: Temporal.Instant
}

/** What happens to the events that a walk has created. */
interface Shares {
  /** Events for the driver's own log. */
  own: readonly ELDEvent[]
  /** Events in the log that the driver's own events replace. */
  replaced: readonly { date: string; event: ELDEvent }[]
  /** Driving that the driver can accept or reject. */
  proposed: readonly Block[]
}

/** A stretch of driving. */
interface Drive extends Block {
  start: Temporal.Instant
  end: Temporal.Instant
}

const { Driving, OnDuty } = EventCode.DutyStatusChange
const { Normal } = EventCode.UseTypeChange

/**
 * Decides what happens to the events. The drive that is still in progress goes into the driver's
 * log, earlier ones are only proposed.
 */
export function shareEvents(walk: RecordWalk, situation: Situation): Shares {
  const { logs, earliest, now } = situation
  const isRecent = ({ eventDateTime }: ELDEvent) => !isBefore(eventDateTime, earliest)
  const drives = walk.blocks.filter(hasStatus).map(toDrive)
  let own: readonly ELDEvent[] = walk.events
  for (const event of walk.blocks.flatMap(block => (hasStatus(block) ? [] : block.events))) {
    if (!isRecent(event)) continue
    const drive = findNearest(drives, event.eventDateTime, now)
    if (drive) drive.events = sortByTime([...drive.events, event])
    else own = sortByTime([...own, event])
  }
  own = own.filter(isRecent)
  const proposed = drives.filter(({ events }) => events.every(isRecent))
  const current = walk.hasReconnected ? { own, replaced: [] } : fitIntoLog(own, logs, now)
  if (!current) {
    const events = [...own, walk.createOnDuty(now)!]
    proposed.push(toDrive({ events, readings: walk.readings! }))
  }
  const missing = proposed.flatMap(drive => leaveOutLogged(drive, situation))
  const rest = findLeftOver(proposed, missing, logs).filter(event => !addToNext(missing, event))
  const all = sortByTime([...(current?.own ?? []), ...rest])
  return {
    own: walk.hasReconnected ? all : leaveOutOthers(all, situation),
    replaced: current?.replaced ?? [],
    proposed: missing,
  }
}

const hasStatus = ({ events }: Block) => events.some(event => isStatus(event, Driving, OnDuty))

function toDrive(block: Block): Drive {
  const { events } = block
  const start = events.find(event => isStatus(event, Driving)) ?? events[0]
  const end = events.find(event => isStatus(event, OnDuty)) ?? events.at(-1)!
  return { ...block, start: start.eventDateTime, end: end.eventDateTime }
}

/** Returns the drive nearest to a time, or undefined if the present is nearer. */
function findNearest(drives: readonly Drive[], time: Temporal.Instant, now: Temporal.Instant) {
  const index = drives.findIndex(({ start }) => isBefore(time, start))
  const next = drives[index]
  const previous = index < 0 ? drives.at(-1) : drives[index - 1]
  if (!previous) return next
  const isNearer = getDistance(previous.end, time) < getDistance(next?.start ?? now, time)
  return isNearer ? previous : next
}

/**
 * Fits a drive that is still in progress into the log. It replaces what has been recorded
 * automatically since it started. Returns null if the driver has entered something else for that
 * time.
 */
function fitIntoLog(own: readonly ELDEvent[], logs: DailyLogs, now: Temporal.Instant) {
  const start = own.find(event => isStatus(event, Driving))?.eventDateTime
  if (!start) return { own, replaced: [] }
  const replaced = logs.flatMap(({ date, activeEldEvents }) =>
    activeEldEvents
      .filter(({ eventDateTime: time }) => !isBefore(time, start) && !isBefore(now, time))
      .filter(isStatusChange)
      .map(event => ({ date, event })),
  )
  const isByDriver = ({ event }: (typeof replaced)[number]) =>
    event.eventType === EventType.UseTypeChange ||
    event.eventRecordOrigin !== EventRecordOrigin.Automatic
  const useType = logs[DailyLog.findIndexForTime(logs, start)]?.getUseTypeAt(start) ?? Normal
  if (useType !== Normal || replaced.some(isByDriver)) return null

  const first = own.find(event => isStatus(event))
  const wasDriving = hasRecordedDrivingAt(logs, start.subtract({ milliseconds: 1 }))
  const isLogged = wasDriving && isStatus(first!, Driving)
  return { own: isLogged ? own.filter(event => event !== first) : own, replaced }
}

/**
 * Leaves out driving that is already in the driver's log, so that the driver isn't asked about it.
 */
function leaveOutLogged(drive: Drive, situation: Situation): Block[] {
  const { start, end } = drive
  if (start.equals(end)) return []
  const { logs } = situation
  // A driver who drove another truck at the time can't have driven this one.
  const isLogged = (status: ELDEvent) =>
    isStatus(status, Driving) && !isFromOtherTruck(status, situation)
  const missing: [from: Temporal.Instant, to: Temporal.Instant][] = []
  const before = findStatus(logs, start)
  const wasLogged = before ? isLogged(before) : logs[0]?.initialDutyStatus === Driving
  let from = wasLogged ? null : start
  for (const status of findStatuses(logs)) {
    const { eventDateTime: time } = status
    if (!isBefore(start, time) || !isBefore(time, end)) continue
    if (!isLogged(status)) from ??= time
    else if (from) {
      missing.push([from, time])
      from = null
    }
  }
  if (from) missing.push([from, end])
  return missing.map(([from, to]) => cutOut(drive, from, to))
}

/** Adds an event to the next drive. Returns false if there is none. */
function addToNext(drives: readonly Block[], event: ELDEvent) {
  const next = drives.find(drive => isBefore(event.eventDateTime, toDrive(drive).start))
  if (next) next.events = sortByTime([...next.events, event])
  return next !== undefined
}

function cutOut(
  { start, end, events, readings }: Drive,
  from: Temporal.Instant,
  to: Temporal.Instant,
) {
  const [isFirst, isLast] = [from.equals(start), to.equals(end)]
  const driving = events.find(event => isStatus(event, Driving))
  const onDuty = events.find(event => isStatus(event, OnDuty))
  const between = events.filter(
    ({ eventDateTime: time }) =>
      (isFirst || isBefore(from, time)) && (isLast || isBefore(time, to)),
  )
  return {
    readings,
    events: [
      ...(isFirst || !driving ? [] : [driving.clone({ eventDateTime: from })]),
      ...between,
      ...(isLast || !onDuty ? [] : [onDuty.clone({ eventDateTime: to })]),
    ],
  }
}

const findStatus = (logs: DailyLogs, time: Temporal.Instant) =>
  findStatuses(logs).findLast(event => !isBefore(time, event.eventDateTime))

const findStatuses = (logs: DailyLogs) =>
  logs.flatMap(log => log.activeEldEvents).filter(event => isStatus(event))

const isStatus = ({ eventType, eventCode }: ELDEvent, ...codes: number[]) =>
  eventType === EventType.DutyStatusChange && (codes.length === 0 || codes.includes(eventCode))

const sortByTime = (events: readonly ELDEvent[]) =>
  events.toSorted((a, b) => a.eventDateTime.epochMilliseconds - b.eventDateTime.epochMilliseconds)
