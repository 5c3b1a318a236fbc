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

/** Positions in the log are less exact than those of the receivers. */
export const toPosition = (latitude: number, longitude: number): Position => ({
  latitude: toHundredths(latitude),
  longitude: toHundredths(longitude),
  hrLatitude: latitude,
  hrLongitude: longitude,
})

export const isSamePosition = (a: Position, b: Position) =>
  a.latitude === b.latitude && a.longitude === b.longitude && isSamePlace(a, b)

/** At full precision. */
export const isSamePlace = (a: Place, b: Place) =>
  recordEquals.latitude(a.hrLatitude, b.hrLatitude) &&
  recordEquals.longitude(a.hrLongitude, b.hrLongitude)

/** The position of an event, with "X" where it was lost. */
export const getPlainPosition = (eld: EldState) => ({
  latitude: eld.latitude,
  longitude: eld.longitude,
  locationDescription: eld.locationDescription,
  dxSinceLastFix: (eld.kmSinceLastFix ?? 0) * KmToMiles,
})

type Place = Pick<Position, 'hrLatitude' | 'hrLongitude'>

const toHundredths = (degrees: number) => Math.round(degrees * 100) / 100
