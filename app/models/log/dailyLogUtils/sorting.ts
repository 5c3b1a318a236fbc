import { compareTexts } from 'app/core/compareTexts'
import type { ChangeRequest } from 'app/models/ModelRegistry'

type Time = Temporal.Instant | null
type Compare<T> = (a: T, b: T) => number

// All of these functions sort in place.

/** Sorts by start, then by end. Requests without these times come first. */
export const sortChangeRequests = createSort<ChangeRequest>(
  (a, b) => compareTimes(a.startTime, b.startTime) || compareTimes(a.endTime, b.endTime),
)

/**
 * Sorts by time, then in the order recorded. Entries that haven't been recorded yet keep their
 * place.
 */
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
