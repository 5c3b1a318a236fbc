import { getArc, getHeading } from 'app/core/sphere'
import { mapTable, Types } from './RecordBase'

const EARTH_RADIUS = { miles: 3959, km: 6371 }

/** A place in the phone's database of places. */
export class GeoLocation extends mapTable({
  name: 'GeoLocation',
  tableName: 'geo',
  fields: {
    rowid: Types.ID(),
    name: Types.STR(),
    state: Types.STR(),
    latitude: Types.NUMBER({ required: true }),
    longitude: Types.NUMBER({ required: true }),
  },
}) {
  distanceTo(latitude: number, longitude: number, unit: 'miles' | 'km' = 'miles') {
    return EARTH_RADIUS[unit] * getArc(this, { latitude, longitude })
  }

  /** Returns the initial bearing of the direct line to a point, in degrees clockwise from north. */
  headingTo(latitude: number, longitude: number) {
    return getHeading(this, { latitude, longitude })
  }
}
