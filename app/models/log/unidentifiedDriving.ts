import type { DailyLog } from './DailyLog'
import type { ELDEvent } from './ELDEvents'
import { EventCode, EventRecordStatus, EventType } from './eldEventCodes'

/** In epoch milliseconds. */
type Segment = readonly [start: number, end: number]

const dayMs = 24 * 3_600_000

/**
 * Returns how long vehicles were driven without an identified driver: in total, and the most within
 * any 24 hours.
 */
export function measureUnidentifiedDriving(logs: readonly DailyLog[]) {
  const segments = findSegments(getUnidentifiedEvents(logs))
  const total = sum(segments.map(([start, end]) => end - start))
  const daily = segments.map(([first], index) =>
    sum(
      segments
        .slice(index)
        .filter(([start]) => start < first + dayMs)
        .map(([start, end]) => Math.min(end, first + dayMs) - start),
    ),
  )
  return { totalMs: total, mostInDayMs: Math.max(0, ...daily) }
}

/**
 * Groups events by the drive that they belong to. Events between two drives belong to the nearer
 * one.
 */
export function splitDrives(events: readonly ELDEvent[]) {
  const segments = findSegments(events)
  const findNearest = ({ eventDateTime: { epochMilliseconds: time } }: ELDEvent) => {
    const distances = segments.map(([start, end]) => Math.max(start - time, time - end, 0))
    return segments[distances.indexOf(Math.min(...distances))]
  }
  return segments.map(segment => events.filter(event => findNearest(event) === segment))
}

/** Returns the unidentified events that no driver has accepted or rejected yet. */
export const getUnidentifiedEvents = (logs: readonly DailyLog[]) =>
  logs
    .flatMap(log => log.eldEvents)
    .filter(
      ({ eventRecordStatus, isUnidentified }) =>
        eventRecordStatus === EventRecordStatus.Active && isUnidentified,
    )

function findSegments(events: readonly ELDEvent[]) {
  const segments: Segment[] = []
  let start: number | null = null
  for (const { eventCode, eventDateTime, eventType } of events) {
    if (eventType !== EventType.DutyStatusChange) continue
    const time = eventDateTime.epochMilliseconds
    if (eventCode === EventCode.DutyStatusChange.Driving) start = time
    else if (start !== null) {
      segments.push([start, time])
      start = null
    }
  }
  return segments
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0)
