/*
 * Turns the latest values of a module into one record, whichever layout they come from. Values
 * that the layout lacks or that couldn't be read become null, and the phone's time steps in if no
 * clock of the module was set.
 */
import { isBefore, toInstant } from 'app/core/time/instant'
import { RawData } from 'app/models/ModelRegistry'
import { RawDataType } from 'app/models/vehicle/RawData'
import type { XirgoValues } from './services'

/** An earlier time means that the clock was never set. */
const firstTime = Temporal.Instant.from('2018-01-01T00:00:00Z')
/** If the GPS lock is lower than this, the receiver has no position. */
const positionLock = 2

export type HeldValues = { [N in keyof XirgoValues]?: XirgoValues[N] | null }

/**
 * Prefers the module's clock to the GPS time, and returns nothing if neither was set.
 */
function findOwnTime({ time, gps }: HeldValues) {
  const isSet = (candidate: Temporal.Instant | null | undefined) =>
    candidate && isBefore(firstTime, candidate)
  return [time, gps?.time].find(isSet)
}

/** Creates a record from the module's latest values. Some of them are newer than others. */
export function createRecord(values: HeldValues, engineConnected: boolean | null) {
  const { gps, moving, trueOdo = null, derivedOdo = null, engHoursSec } = values
  const { speed = null, rpm = null, engIgn = null, fuel = null } = values
  // Either sign is enough. Without one, a speed or engine speed that is still held counts as 0.
  const isEngineOn = engIgn === true || values.ecm === 'CONNECTED' || values.ecm === 'ACTIVE'
  // True for layout B, which reports whether the truck moves but not how fast.
  const tellsOnlyMotion = speed === null && typeof moving === 'boolean'
  // An odometer of 0 counts as missing: with 0 and 812.5, the result is 812.5, marked as not
  // coming from the true odometer.
  const odometer = trueOdo || derivedOdo
  const ownTime = findOwnTime(values)
  const hasPosition = gps && gps.lock >= positionLock

  return new RawData({
    type: RawDataType.Partial,
    time: ownTime ?? toInstant(Date.now()),
    speed: tellsOnlyMotion || isEngineOn ? speed : 0,
    inMotion: tellsOnlyMotion ? isEngineOn && moving : null,
    rpm: isEngineOn || rpm === null ? rpm : 0,
    engineRunning: engIgn,
    odometer: engineConnected ? odometer : null,
    odometerFromMIL: engineConnected ? odometer !== trueOdo : null,
    engineHours: engineConnected && typeof engHoursSec === 'number' ? engHoursSec / 3600 : null,
    gpsLat: hasPosition ? gps.latitude : null,
    gpsLon: hasPosition ? gps.longitude : null,
    gpsSpeed: hasPosition ? gps.speed : null,
    gpsHeading: hasPosition ? gps.heading : null,
    gpsNumSats: gps?.numSats ?? null,
    gpsDOP: gps?.HDOP ?? null,
    fuelLevel1: fuel,
    ackRequired: false,
    isLive: true,
    isTimedByPhone: !ownTime,
  })
}
