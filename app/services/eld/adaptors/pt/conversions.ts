import { parseInstant } from 'app/core/time/instant'
import { ObdDtc } from 'app/models/vehicle/ObdDtc'

const dayMs = 24 * 60 * 60 * 1000
/** GPS receivers count 1024 weeks, then start again at zero. */
const rolloverDays = 7168

/** Returns null if the text isn't a number. */
export function readNumber(text: string | undefined): number | null {
  const value = text?.trim() ? Number(text) : Number.NaN
  return Number.isFinite(value) ? value : null
}

/** Reads a UTC date such as "20240115" and a time such as "143005". */
export function readTime(date: string, time: string): Temporal.Instant {
  const [, year, month, day] = date.match(/^(\d{4})(\d\d)(\d\d)$/) ?? []
  const [, hour, minute, second] = time.match(/^(\d\d)(\d\d)(\d\d)$/) ?? []
  try {
    return parseInstant(`${year}-${month}-${day}T${hour}:${minute}:${second}.000Z`)
  } catch {
    throw new Error(`unreadable time ${date} ${time}`)
  }
}

/** Corrects the time of a module whose GPS week counter has started again. */
export function correctRollover(time: Temporal.Instant, now: Temporal.Instant): Temporal.Instant {
  const getLead = (corrected: Temporal.Instant) =>
    Math.trunc((corrected.epochMilliseconds - now.epochMilliseconds) / dayMs)
  let corrected = time
  while (getLead(corrected) > 7000) corrected = corrected.subtract({ hours: 24 * rolloverDays })
  const isLate = getLead(corrected) < -7000 && corrected.toString().slice(0, 4) !== '2016'
  return isLate ? corrected.add({ hours: 24 * rolloverDays }) : corrected
}

export interface TroubleCodes {
  /** True if the malfunction indicator lamp is on. */
  mil: boolean
  dtcType: string
  dtc: number[]
}

const buses = new Map([
  ['1', 'OBD2'],
  ['2', 'J1708'],
  ['4', 'J1939'],
])

/** Returns null if the list is invalid. */
export function readTroubleCodes(list: string): TroubleCodes | null {
  const items = list.split(',')
  const [status, mil, bus, count, ...codes] = items
  if (items.length <= 3 || status !== '0' || Number(count) !== codes.length) return null
  const dtcType = buses.get(bus) ?? 'UNKNOWN'
  const readCode = (code: string) =>
    dtcType === 'OBD2' ? ObdDtc.fromString(code) : Number.parseInt(code, 16)
  const dtc = codes.map(readCode).filter((code): code is number => Number.isFinite(code))
  return { mil: mil !== '0', dtcType, dtc }
}

interface GpsReading {
  gpsLat: number | null
  gpsLon: number | null
  gpsSpeed: number | null
  gpsHeading: number | null
  gpsNumSats: number | null
  gpsDOP: number | null
}

/** Returns null if the list is incomplete. */
export function readGps(list: string): GpsReading | null {
  const items = list.split(',')
  if (items.length < 7) return null
  const [, numSats, latitude, longitude, speed, heading, dop] = items.map(readNumber)
  const hasFix = items[0] === '1'
  const isValid =
    latitude !== null &&
    longitude !== null &&
    (hasFix || latitude !== 0) &&
    Math.abs(latitude) <= 90 &&
    Math.abs(longitude) <= 180
  return {
    gpsLat: isValid ? latitude : null,
    gpsLon: isValid ? longitude : null,
    gpsSpeed: hasFix ? speed : null,
    gpsHeading: hasFix ? heading : null,
    gpsNumSats: numSats,
    gpsDOP: dop,
  }
}
