const MINUTE_MS = 60_000

/** Returns how long ago a message was written. Days have their real length in the time zone. */
export function getCreatedTimeString(
  timezone: string,
  createdAt: Temporal.Instant | null | undefined,
  now = Temporal.Now.instant(),
): string | null {
  if (!createdAt) return null
  const minutes = Math.trunc((now.epochMilliseconds - createdAt.epochMilliseconds) / MINUTE_MS)
  const days = minutes < shortestDay ? 0 : countDays(timezone, createdAt, now)
  if (days > 0) return `${days} ${days === 1 ? 'day' : 'days'} ago`
  const hours = Math.floor(minutes / 60)
  if (hours > 0) return `${hours} ${hours === 1 ? 'hour' : 'hours'} ago`
  return minutes > 0 ? `${minutes} min ago` : 'Just now'
}

/** In minutes. Time zone calculations are slow, and most messages that drivers read are newer. */
const shortestDay = 20 * 60

function countDays(timezone: string, from: Temporal.Instant, to: Temporal.Instant) {
  const start = from.toZonedDateTimeISO(timezone)
  return start.until(to.toZonedDateTimeISO(timezone), { largestUnit: 'day' }).days
}
