import { getMiles, type Point } from 'app/core/sphere'
import { findCountry } from 'app/models/profile/ProfileOptions'
import type { Town } from '../../GeoDatabase'

/** How many of the largest cities are on road signs, and how far apart they have to be. */
const [citiesOnSigns, milesApart] = [200, 18]
/**
 * A town this close to a city on the signs is announced as that city. The limit is low, because a
 * town farther away may be on the other shore of a sound.
 */
const suburbMiles = 13
/** How close a road through a suburb has to pass the city to count as leading there. */
const cityMiles = 8
/**
 * How many towns to load. Towns that aren't on signs are only named where the route leaves a road.
 */
export const knownTowns = 2500
/** A road leads to a town if it passes within this distance. */
export const townMiles = 7
/** How finely the map is divided into fields. A town is in its own field and in those around it. */
const fieldsPerDegree = 2

type Country = 'US' | 'CA'

/** Finds the towns that are named on the signs above the roads of each country. */
export class SignTowns {
  private readonly fields = { US: new Map<number, Town[]>(), CA: new Map<number, Town[]>() }
  /** The city on the signs, for each town that is one or is a suburb of one. */
  private readonly cities = new Map<Town, Town>()

  /** `towns` must be sorted by size, largest first. */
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

  /**
   * Returns the largest town that a road passes at this place. With `isOnSign`, ignores towns that
   * the road's signs don't name.
   */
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
