import type { ChangeRequest } from 'app/models/ModelRegistry'

/** Sorts in place by start, then by end; a request without one comes before those with it. */
export function sortChangeRequests(requests: ChangeRequest[], ascending = true): void {
  const direction = ascending ? 1 : -1
  requests.sort(
    (a, b) =>
      direction * (compareTimes(a.startTime, b.startTime) || compareTimes(a.endTime, b.endTime)),
  )
}

function compareTimes(a: Temporal.Instant | null, b: Temporal.Instant | null) {
  if (!a || !b) return Number(!!a) - Number(!!b)
  return a.epochMilliseconds - b.epochMilliseconds
}
