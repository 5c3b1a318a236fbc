import { getMiles, type Point } from 'app/core/sphere'
import { findCountry } from 'app/models/account/ProfileOptions'
import type { Town } from '../../GeoDatabase'

/** Cities and larger towns stand on the signs above the roads. */
const townsOnSigns = 650
/** The others are named where a road ends. */
export const knownTowns = 2500
/** A town is at a road that passes it so near. */
export const townMiles = 7
/** Of a degree; a town belongs to its own field and to those around it. */
const fieldsPerDegree = 4

/** The towns that the signs above the roads tell. */
export class SignTowns {
  private readonly fields = new Map<number, Town[]>()
  private readonly large: ReadonlySet<Town>

  /** The largest come first. */
  constructor(towns: readonly Town[]) {
    const northern = towns.filter(({ state }) => findCountry(state) !== 'MX')
    this.large = new Set(northern.slice(0, townsOnSigns))
    for (const town of northern) {
      for (const north of [-1, 0, 1]) {
        for (const east of [-1, 0, 1]) {
          const key = getField(town, north, east)
          const field = this.fields.get(key)
          if (field) field.push(town)
          else this.fields.set(key, [town])
        }
      }
    }
  }

  /** The largest town that a road passes there; with `isOnSign` only one that all signs tell. */
  find(point: Point, isOnSign: boolean) {
    const town = this.fields
      .get(getField(point, 0, 0))
      ?.find(town => (!isOnSign || this.large.has(town)) && getMiles(point, town) <= townMiles)
    return town?.name
  }
}

const getField = ({ latitude, longitude }: Point, north: number, east: number) =>
  (Math.floor(latitude * fieldsPerDegree) + north) * 10_000 +
  Math.floor(longitude * fieldsPerDegree) +
  east
