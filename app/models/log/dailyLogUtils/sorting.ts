import { compareTexts } from 'app/core/compareTexts'
import type { ChangeRequest } from 'app/models/ModelRegistry'

type Time = Temporal.Instant | null
type Compare<T> = (a: T, b: T) => number

// All sort in place.

/** By start, then by end; a request without one comes before those with it. */
export const sortChangeRequests = createSort<ChangeRequest>(
  (a, b) => compareTimes(a.startTime, b.startTime) || compareTimes(a.endTime, b.endTime),
)

/** By time, then in the order recorded; what is not recorded yet keeps its place. */
export const sortLogEntries = createSort<{ time: Temporal.Instant; sequenceNo?: number | null }>(
  (a, b) =>
    compareTimes(a.time, b.time) ||
    (a.sequenceNo && b.sequenceNo ? a.sequenceNo - b.sequenceNo : 0),
)

export const sortLogs = createSort<{ date: string }>((a, b) => compareTexts(a.date, b.date))

function createSort<Item>(compare: Compare<Item>) {
  return <L extends Item[] | null | undefined>(list: L, ascending = true): L => {
    list?.sort(ascending ? compare : (a, b) => compare(b, a))
    return list
  }
}

function compareTimes(a: Time, b: Time) {
  if (!a || !b) return Number(!!a) - Number(!!b)
  return a.epochMilliseconds - b.epochMilliseconds
}
