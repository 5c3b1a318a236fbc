import { getArc, getHeading } from 'app/core/sphere'
import { mapTable, Types } from './RecordBase'

const EARTH_RADIUS = { miles: 3959, km: 6371 }

/** A place of the place database. */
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

  /** The bearing at which the way to a point begins: degrees clockwise from north. */
  headingTo(latitude: number, longitude: number) {
    return getHeading(this, { latitude, longitude })
  }
}
