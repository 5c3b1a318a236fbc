import { isBefore } from 'app/core/time/instant'

/**
 * The problem with a picked time: it's in the future, or the clock change skipped or repeated it.
 */
export type TimeIssue = 'ahead' | 'nonexistent' | 'ambiguous'

/**
 * Returns the times that a picked time of day can mean. If there are two, the driver has to choose.
 */
export function checkInspectionTime(
  date: string,
  timeOfDay: Temporal.PlainTime,
  timezone: string,
  now = Temporal.Now.instant(),
): { issue?: TimeIssue; times: readonly Temporal.Instant[] } {
  const picked = Temporal.PlainDate.from(date).toPlainDateTime(timeOfDay)
  // If a clock change skipped the picked time, both are the time after the gap.
  const first = picked.toZonedDateTime(timezone, { disambiguation: 'compatible' })
  const last = picked.toZonedDateTime(timezone, { disambiguation: 'later' })
  const times = [first, ...(last.equals(first) ? [] : [last])]
    .map(time => time.toInstant())
    .filter(time => !isBefore(now, time))
  if (times.length === 0) return { issue: 'ahead', times }
  if (times.length > 1) return { issue: 'ambiguous', times }
  return first.toPlainDateTime().equals(picked) ? { times } : { issue: 'nonexistent', times }
}
