import { toSearch } from 'app/core/toSearch'
import type { GeoDatabase } from '../GeoDatabase'
import { readRoadChoice } from './readRoadChoice'
import { openRoads } from './roads/openRoads'
import { planRoutes, type Route, type RouteStop } from './roads/route'
import { knownTowns, SignTowns } from './roads/SignTowns'
import type { PlannedStop } from './types'

/** Locates the stops of a plan, and finds routes through them. */
export class RoutePlanner {
  /** What the truck is allowed to do, and what the driver prefers to avoid. */
  profile: Readonly<Record<string, unknown>> = {}
  private signTowns: SignTowns | null = null
  /** Each plan replaces this array, so that calculations for an older plan are dropped. */
  private stops: readonly RouteStop[] = []

  constructor(private readonly towns: Pick<GeoDatabase, 'findTowns' | 'findLargeTowns'>) {}

  clear() {
    this.stops = []
  }

  /** Resolves to false if a newer plan has replaced this one. */
  async plan(planned: readonly PlannedStop[], start: RouteStop | null) {
    const { stops } = this
    const located = await Promise.all(planned.map(stop => this.locate(stop)))
    if (stops !== this.stops) return false
    this.stops = start ? [start, ...located] : located
    return true
  }

  /** Returns the planned routes, quickest first, or null if they are no longer wanted. */
  async findPlannedRoutes(maxRoutes?: number): Promise<readonly Route[] | null> {
    const { stops } = this
    try {
      const routes = await this.findRoutes(stops, maxRoutes)
      return stops === this.stops ? routes : null
    } catch (error) {
      if (stops === this.stops) throw error
      return null
    }
  }

  async findRoutes(stops: readonly RouteStop[], maxRoutes?: number) {
    if (stops.length < 2) throw new Error('a route needs a start and an end')
    const choice = readRoadChoice(this.profile)
    const network = await openRoads()
    this.signTowns ??= new SignTowns(await this.towns.findLargeTowns(knownTowns))
    return planRoutes(network, stops, choice, this.signTowns, maxRoutes)
  }

  private async locate(stop: PlannedStop): Promise<RouteStop> {
    const { latitude, longitude, name, city, state } = stop
    if (latitude !== undefined && longitude !== undefined) return { ...stop, latitude, longitude }
    const towns = city && state ? await this.towns.findTowns(`${city}, ${state}`) : []
    // The search also returns towns whose names only start with the city's name.
    const town =
      towns.find(found => toSearch(found.name) === toSearch(city!)) ??
      towns.find(found => toShortName(found.name) === toShortName(city!))
    if (!town) throw new Error(`nobody knows where ${name} is`)
    return { ...stop, latitude: town.latitude, longitude: town.longitude }
  }
}

/** Addresses say "New York", "Bronx" and "De Kalb" for New York City, The Bronx and DeKalb. */
const toShortName = (name: string) =>
  toSearch(name)
    .replace(/^(the|greater) | (city|d c)$/g, '')
    .replaceAll(' ', '')
