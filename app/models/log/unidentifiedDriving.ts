import type { DailyLog } from './DailyLog'
import { EventCode, EventRecordStatus, EventType } from './eldEventCodes'

/** In epoch milliseconds. */
type Segment = readonly [start: number, end: number]

const dayMs = 24 * 3_600_000

/** How long vehicles were driven without a driver, and how much of that fell into one day's length. */
export function measureUnidentifiedDriving(logs: readonly DailyLog[]) {
  const segments = findSegments(logs)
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

function findSegments(logs: readonly DailyLog[]) {
  const segments: Segment[] = []
  let start: number | null = null
  const statuses = logs
    .flatMap(log => log.eldEvents)
    .filter(
      ({ eventType, eventRecordStatus, isUnidentified }) =>
        eventType === EventType.DutyStatusChange &&
        eventRecordStatus === EventRecordStatus.Active &&
        isUnidentified,
    )
  for (const { eventCode, eventDateTime } of statuses) {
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
