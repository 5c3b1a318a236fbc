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
    const [from, to] = [toRadians(this.latitude), toRadians(latitude)]
    const haversine =
      Math.sin((to - from) / 2) ** 2 +
      Math.cos(from) * Math.cos(to) * Math.sin(toRadians(longitude - this.longitude) / 2) ** 2
    return 2 * EARTH_RADIUS[unit] * Math.asin(Math.min(1, Math.sqrt(haversine)))
  }

  /** The bearing at which the way to a point begins: degrees clockwise from north. */
  headingTo(latitude: number, longitude: number) {
    const [from, to] = [toRadians(this.latitude), toRadians(latitude)]
    const east = toRadians(longitude - this.longitude)
    const y = Math.sin(east) * Math.cos(to)
    const x = Math.cos(from) * Math.sin(to) - Math.sin(from) * Math.cos(to) * Math.cos(east)
    return ((Math.atan2(y, x) * 180) / Math.PI + 360) % 360
  }
}

function toRadians(degrees: number) {
  return (degrees * Math.PI) / 180
}
