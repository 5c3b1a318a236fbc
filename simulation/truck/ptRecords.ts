/*
 * Turns a truck's reading into a text record of `name=value` fields joined by `&`, and maps the
 * truck's events to the codes that such records carry.
 */
import type { Reading, TruckEvent } from './Truck'

/** The codes of a PT module's records. */
export type RecordCode = 'PER' | EventCode
export type EventCode = 'EN1' | 'EN0' | 'TR1' | 'TR0' | 'BL1' | 'BL0'

export const eventCodes: Readonly<Record<TruckEvent['kind'], EventCode>> = {
  engineOn: 'EN1',
  engineOff: 'EN0',
  motionStart: 'TR1',
  motionStop: 'TR0',
}

/** Returns a record without the name of its message. */
export function writeRecord(code: RecordCode, seqNo: number, reading: Reading) {
  const { hasFix, latitude, longitude, heading, speed, rpm, odometer, engineHours } = reading
  // Without a fix, the position, speed and heading in `G` are zero, while `V` still shows the
  // truck's speed.
  const gps = hasFix
    ? [1, 9, round(latitude, 5), round(longitude, 5), round(speed), heading, 0.9, 0]
    : [0, 0, 0, 0, 0, 0, 99, 0]
  return [
    ...writeTime(reading.time),
    `N=${seqNo}`,
    `E=${code}`,
    `G=${gps}`,
    `V=${round(speed)}`,
    `R=${round(rpm)}`,
    `O=${round(odometer, 1)}`,
    `H=${round(engineHours, 2)}`,
  ].join('&')
}

function writeTime(time: number) {
  // In UTC, `2024-05-06T07:08:09.123Z` gives `D=20240506` and `T=070809`.
  const [date, timeOfDay] = new Date(time).toISOString().replace(/[-:]/g, '').split(/[T.]/)
  return [`D=${date}`, `T=${timeOfDay}`]
}

function round(value: number, digits = 0) {
  // The conversion back to a number drops trailing zeros, so 5012.40 is written as 5012.4.
  return Number(value.toFixed(digits))
}
