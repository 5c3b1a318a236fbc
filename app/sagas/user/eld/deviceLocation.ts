import type { RawData } from 'app/models/ModelRegistry'
import type { EldState } from 'app/reducers/eld'
import { isSamePosition, toPosition } from './positions'

type DeviceLocation = EldState['deviceLocation']

/** So often a position is told again, as a sign that there is still one. */
const refreshMs = 10_000

/** Where the module is. Without a fix it is where it was at the last one. */
export function getDeviceLocation(
  { gpsLat, gpsLon, odometer, time }: RawData,
  last: DeviceLocation,
): DeviceLocation {
  const position = toPosition(gpsLat ?? 0, gpsLon ?? 0)
  // Receivers without a fix tell 0.
  const isCurrent = position.latitude !== 0 && position.longitude !== 0
  if (isCurrent) return { ...position, odoAtFixLoss: null, odometer, isCurrent, updateTime: time! }
  const odoAtFixLoss = last.odoAtFixLoss ?? odometer
  return { ...last, hrLatitude: null, hrLongitude: null, odoAtFixLoss, odometer, isCurrent }
}

/** Whether it is worth telling. */
export const isNews = (location: DeviceLocation, last: DeviceLocation) =>
  location.odoAtFixLoss !== last.odoAtFixLoss ||
  location.odometer !== last.odometer ||
  location.isCurrent !== last.isCurrent ||
  !isSamePosition(location, last) ||
  location.updateTime.epochMilliseconds - last.updateTime.epochMilliseconds > refreshMs
