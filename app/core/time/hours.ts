export const RoundingType = {
  Nearest: 'nearest',
  Floor: 'floor',
  Ceiling: 'ceiling',
} as const

export type RoundingType = (typeof RoundingType)[keyof typeof RoundingType]

/** Splits a number of hours (0 or more) into the values that screens show. */
export function extractTimeValues(time: number, rounding: RoundingType = RoundingType.Floor) {
  const hours = Math.floor(time)
  const minutes = round((time - hours) * 60, rounding)
  return minutes === 60
    ? { hours: hours + 1, minutes: 0, seconds: 0 }
    : { hours, minutes, seconds: 0 }
}

/**
 * Rounds minutes. A sum of seconds that was converted to hours can be slightly off a whole minute.
 */
function round(minutes: number, rounding: RoundingType) {
  if (rounding === RoundingType.Nearest) return Math.round(minutes)
  return rounding === RoundingType.Floor
    ? Math.floor(minutes + 0.0001)
    : Math.max(0, Math.ceil(minutes - 0.0001))
}
