const zones = new Map<unknown, boolean>()

/**
 * Returns true if the phone can calculate with the time zone. Results are cached, because the check
 * is slow.
 */
export function isTimeZone(value: unknown): value is string {
  let isKnown = zones.get(value)
  if (isKnown === undefined) {
    isKnown = typeof value === 'string' && canUse(value)
    zones.set(value, isKnown)
  }
  return isKnown
}

export const getPhoneZone = () => Temporal.Now.timeZoneId()

/** Returns true if the value is a time of day such as "04:30:00". */
export const isTimeOfDay = (value: unknown): value is string =>
  typeof value === 'string' && /^([01]\d|2[0-3]):[0-5]\d(:[0-5]\d)?$/.test(value)

function canUse(zone: string) {
  try {
    // Functions that take only a zone also accept a complete date and time, but calculating with
    // that fails.
    Temporal.ZonedDateTime.from(`2024-01-01[${zone}]`)
    return true
  } catch {
    return false
  }
}
