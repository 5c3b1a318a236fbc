const zones = new Map<unknown, boolean>()

/** Whether the phone can reckon in the time zone. That is slow to find out, so answers are kept. */
export function isTimeZone(value: unknown): value is string {
  let isKnown = zones.get(value)
  if (isKnown === undefined) {
    isKnown = typeof value === 'string' && canUse(value)
    zones.set(value, isKnown)
  }
  return isKnown
}

export const getPhoneZone = () => Temporal.Now.timeZoneId()

/** Whether the value is a time of day such as "04:30:00". */
export const isTimeOfDay = (value: unknown): value is string =>
  typeof value === 'string' && /^([01]\d|2[0-3]):[0-5]\d(:[0-5]\d)?$/.test(value)

function canUse(zone: string) {
  try {
    // A zone alone may also be given as a time, with which nothing can be reckoned.
    Temporal.ZonedDateTime.from(`2024-01-01[${zone}]`)
    return true
  } catch {
    return false
  }
}
