import { KmToMiles } from 'app/core/units'
import { recordEquals } from 'app/models/recordEquals'
import type { EldState } from 'app/reducers/eld'

type Position = EldState['mappingLocation']

export const nowhere: Position = {
  latitude: null,
  longitude: null,
  hrLatitude: null,
  hrLongitude: null,
}

/** Returns the position rounded for the log, and at full precision for maps. */
export const toPosition = (latitude: number, longitude: number): Position => ({
  latitude: toHundredths(latitude),
  longitude: toHundredths(longitude),
  hrLatitude: latitude,
  hrLongitude: longitude,
})

export const isSamePosition = (a: Position, b: Position) =>
  a.latitude === b.latitude && a.longitude === b.longitude && isSamePlace(a, b)

/** Compares positions at full precision. */
export const isSamePlace = (a: Place, b: Place) =>
  recordEquals.latitude(a.hrLatitude, b.hrLatitude) &&
  recordEquals.longitude(a.hrLongitude, b.hrLongitude)

/** Returns the position for an event, with "X" if it was lost. */
export const getPlainPosition = (eld: EldState) => ({
  latitude: eld.latitude,
  longitude: eld.longitude,
  locationDescription: eld.locationDescription,
  dxSinceLastFix: (eld.kmSinceLastFix ?? 0) * KmToMiles,
})

type Place = Pick<Position, 'hrLatitude' | 'hrLongitude'>

const toHundredths = (degrees: number) => Math.round(degrees * 100) / 100
