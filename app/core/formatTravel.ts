import { KmToMiles, MetersToFeet } from './units'

const maxFeet = 2000

/** Rounds to the nearest 10 feet. Above 2,000 feet, returns miles. */
function convertDistance(meters: number | null | undefined) {
  if (meters == null) return { distance: '', unit: '' }
  const feet = 10 * Math.round(meters * MetersToFeet * 0.1)
  if (feet <= maxFeet) return { distance: feet.toFixed(0), unit: 'ft' }
  const miles = 0.001 * meters * KmToMiles
  return { distance: miles.toFixed(miles < 10 ? 1 : 0), unit: 'mi' }
}

/** Returns a text such as "12 mi". */
export function formatDistance(meters: number | null | undefined) {
  const { distance, unit } = convertDistance(meters)
  return `${distance} ${unit}`
}

/** Returns a text such as "2h 5min". With a space as the gap, it is "2 h 5 min". */
export function formatTravelTime(seconds: number, gap = '') {
  const { hours, minutes } = convertTime(seconds)
  if (!hours && !minutes) return `< 1${gap}min`
  return `${hours ? `${hours}${gap}h ` : ''}${minutes}${gap}min`
}

/** Splits seconds into hours, minutes and seconds. Hours aren't converted to days. */
export function convertTime(time: number | null | undefined) {
  if (time == null) return { hours: null, minutes: null, seconds: null }
  const value = Math.max(0, time)
  const seconds = value % 60
  const wholeMinutes = Math.round((value - seconds) / 60)
  const minutes = wholeMinutes % 60
  return { hours: Math.round((wholeMinutes - minutes) / 60), minutes, seconds }
}
