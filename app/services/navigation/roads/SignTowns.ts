import { getMiles, type Point } from 'app/core/sphere'
import { findCountry } from 'app/models/profile/ProfileOptions'
import type { Town } from '../../GeoDatabase'

/** The largest cities stand on the signs above the roads, but none so near to a larger one. */
const [citiesOnSigns, milesApart] = [200, 18]
/** A town so near to one of them is told by its name. Others may lie on the far shore of a sound. */
const suburbMiles = 13
/** A road that passes a suburb leads to the city only if it comes so near. */
const cityMiles = 8
/** The others are named where a road ends. */
export const knownTowns = 2500
/** A town is at a road that passes it so near. */
export const townMiles = 7
/** Of a degree; a town belongs to its own field and to those around it. */
const fieldsPerDegree = 2

type Country = 'US' | 'CA'

/** The towns that the signs above the roads of each country tell. */
export class SignTowns {
  private readonly fields = { US: new Map<number, Town[]>(), CA: new Map<number, Town[]>() }
  /** Of each town that is one of them, or a suburb. */
  private readonly cities = new Map<Town, Town>()

  /** The largest come first. */
  constructor(towns: readonly Town[]) {
    let free = citiesOnSigns
    for (const town of towns) {
      const country = findCountry(town.state)
      if (country !== 'US' && country !== 'CA') continue
      const city = this.getTowns(town, country).find(
        other => this.cities.get(other) === other && getMiles(other, town) < milesApart,
      )
      if (!city && free-- > 0) this.cities.set(town, town)
      if (city && getMiles(city, town) < suburbMiles) this.cities.set(town, city)
      this.add(town, country)
    }
  }

  /** The largest town that a road passes there; with `isOnSign` only one that all signs tell. */
  find(place: Point, country: Country, isOnSign: boolean) {
    const town = this.getTowns(place, country).find(
      town => getMiles(place, town) <= townMiles && (!isOnSign || this.leadsToCity(place, town)),
    )
    return town && (this.cities.get(town) ?? town).name
  }

  private leadsToCity(place: Point, town: Town) {
    const city = this.cities.get(town)
    return city !== undefined && getMiles(place, city) < cityMiles
  }

  private add(town: Town, country: Country) {
    const fields = this.fields[country]
    for (const north of [-1, 0, 1]) {
      for (const east of [-1, 0, 1]) {
        const key = getField(town, north, east)
        const field = fields.get(key)
        if (field) field.push(town)
        else fields.set(key, [town])
      }
    }
  }

  private getTowns(place: Point, country: Country) {
    return this.fields[country].get(getField(place, 0, 0)) ?? []
  }
}

const getField = ({ latitude, longitude }: Point, north: number, east: number) =>
  (Math.floor(latitude * fieldsPerDegree) + north) * 10_000 +
  Math.floor(longitude * fieldsPerDegree) +
  east
