import { formatPattern } from './time/pattern'

type Absent = null | undefined
/** The name of a time zone, or minutes east of UTC. */
type Zone = string | number | Absent

const CARDINALS = 'N NNE NE ENE E ESE SE SSE S SSW SW WSW W WNW NW NNW'.split(' ')

// The functions below format fields of ELD reports. They return an empty text for a missing value,
// and null for a value that can't be written.

/** Converts "2024-03-10" to "031024". */
export function formatDay(date: string | Absent) {
  if (!date) return ''
  const [, year, month, day] = /^\d\d(\d\d)-(\d\d)-(\d\d)$/.exec(date) ?? []
  return year ? month + day + year : null
}

/** Formats the date as "MMDDYY". */
export function formatDate(time: Temporal.Instant | Absent, zone: Zone) {
  if (!time) return ''
  return typeof zone === 'number'
    ? formatDay(writeAtOffset(time, zone).slice(0, 10))
    : formatInZone(time, zone, 'MMDDYY')
}

/** Formats the time as "HHmmss". */
export function formatTime(time: Temporal.Instant | Absent, zone: Zone) {
  if (!time) return ''
  return typeof zone === 'number'
    ? writeAtOffset(time, zone).slice(11, 19).replaceAll(':', '')
    : formatInZone(time, zone, 'HHmmss')
}

/** Returns the difference from UTC in whole hours, with two digits and without a sign. */
export function formatTzOffset(time: Temporal.Instant | Absent, zone: string | Absent) {
  if (!time) return ''
  if (!zone) return null
  const hours = Math.abs(time.toZonedDateTimeISO(zone).offsetNanoseconds) / 3.6e12
  return String(Math.floor(hours)).padStart(2, '0')
}

export function formatNumber(value: number | Absent, max = Infinity, decimals = 0, min = 0) {
  return value == null ? '' : limit(value, max, min).toFixed(decimals)
}

/** Formats hours as "HH:mm", after rounding them to the number of decimals. */
export function formatDuration(hours: number | Absent, max = Infinity, decimals = 1, min = 0) {
  if (hours == null) return null
  const minutes = Math.round(Number(formatNumber(hours, max, decimals, min)) * 60)
  return [Math.floor(minutes / 60), minutes % 60].map(part => `0${part}`.slice(-2)).join(':')
}

export function formatText(text: string | Absent, maxLength?: number) {
  return text?.slice(0, maxLength) ?? ''
}

/** Formats a coordinate, or returns the letter that replaces it. */
export function formatPosition(coordinate: number | string | Absent, isReduced = false) {
  if (coordinate == null) return ''
  if (typeof coordinate === 'string' && /^[MEX]$/.test(coordinate)) return coordinate
  const degrees = Number(coordinate)
  return Number.isNaN(degrees) ? null : degrees.toFixed(isReduced ? 1 : 2)
}

function toHexString(value: number | Absent) {
  return value == null ? '' : value.toString(16).toUpperCase()
}

export function to16bitHexString(value: number | Absent) {
  return value == null ? '' : `000${toHexString(value)}`.slice(-4)
}

export function boolToIntString(value: unknown) {
  return value ? '1' : '0'
}

export function formatDateForDisplay(time: Temporal.Instant | Absent, zone: string | Absent) {
  return formatInZone(time, zone, 'MM/DD/YY')
}

export function formatDateForDisplayShort(time: Temporal.Instant | Absent, zone: string | Absent) {
  return formatInZone(time, zone, 'M/D/YY')
}

export function formatTimeForDisplay(time: Temporal.Instant | Absent, zone: string | Absent) {
  return formatInZone(time, zone, 'HH:mm:ss')
}

/** Converts "031024" to "03/10/24". */
export function reformatDateForDisplay(text: string | Absent) {
  return text ? (readPairs(text)?.join('/') ?? null) : ''
}

/** Converts "031024" to "3/10/24". */
export function reformatDateForDisplayShort(text: string | Absent) {
  if (!text) return ''
  const [month, day, year] = readPairs(text) ?? []
  return year ? `${Number(month)}/${Number(day)}/${year}` : null
}

/** Converts "093000" to "09:30:00". */
export function reformatTimeForDisplay(text: string | Absent) {
  return text ? (readPairs(text)?.join(':') ?? null) : ''
}

/** Returns one of the 16 points of the compass. */
export function headingToCardinal(degrees: number | Absent) {
  return degrees == null ? '' : CARDINALS[Math.round(degrees / 22.5) & 15]
}

function formatInZone(
  time: Temporal.Instant | Absent,
  zone: Exclude<Zone, number>,
  pattern: string,
) {
  return time && zone ? formatPattern(time.toZonedDateTimeISO(zone), pattern) : null
}

/**
 * Writes a time with a fixed offset. Reports have hundreds of times, and calculating with zones is
 * slow.
 */
const writeAtOffset = (time: Temporal.Instant, minutes: number) =>
  new Date(time.epochMilliseconds + minutes * 60_000).toISOString()

function readPairs(text: string) {
  return /(\d\d)(\d\d)(\d\d)/.exec(text)?.slice(1)
}

function limit(value: number, max: number, min: number) {
  return value > max ? max : Math.max(value, min)
}
