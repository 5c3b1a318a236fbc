import type { RawData } from 'app/models/ModelRegistry'
import type { EldState } from 'app/reducers/eld'
import { isSamePosition, toPosition } from './positions'

type DeviceLocation = EldState['deviceLocation']

/** How often to publish an unchanged position, as a sign that there still is one. */
const refreshMs = 10_000

/** Returns the module's position. Without a GPS fix, that is the position of the last fix. */
export function getDeviceLocation(
  { gpsLat, gpsLon, odometer, time }: RawData,
  last: DeviceLocation,
): DeviceLocation {
  const position = toPosition(gpsLat ?? 0, gpsLon ?? 0)
  // Receivers without a fix report 0.
  const isCurrent = position.latitude !== 0 && position.longitude !== 0
  if (isCurrent) return { ...position, odoAtFixLoss: null, odometer, isCurrent, updateTime: time! }
  const odoAtFixLoss = last.odoAtFixLoss ?? odometer
  return { ...last, hrLatitude: null, hrLongitude: null, odoAtFixLoss, odometer, isCurrent }
}

/** Returns true if the location is worth publishing. */
export const isWorthReporting = (location: DeviceLocation, last: DeviceLocation) =>
  location.odoAtFixLoss !== last.odoAtFixLoss ||
  location.odometer !== last.odometer ||
  location.isCurrent !== last.isCurrent ||
  !isSamePosition(location, last) ||
  location.updateTime.epochMilliseconds - last.updateTime.epochMilliseconds > refreshMs
