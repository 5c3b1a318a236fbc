import { toSearch } from 'app/core/toSearch'
import type { GeoDatabase } from '../GeoDatabase'
import { readRoadChoice } from './readRoadChoice'
import { openRoads } from './roads/openRoads'
import { planRoutes, type Route, type RouteStop } from './roads/route'
import { knownTowns, SignTowns } from './roads/SignTowns'
import type { PlannedStop } from './types'

/** Finds the places of a plan's stops, and the ways through them. */
export class RoutePlanner {
  /** What the truck may do, and its driver would rather not. */
  profile: Readonly<Record<string, unknown>> = {}
  private signTowns: SignTowns | null = null
  /** Replaced with each new plan: what is still being calculated for an older one is dropped. */
  private stops: readonly RouteStop[] = []

  constructor(private readonly towns: Pick<GeoDatabase, 'findTowns' | 'findLargeTowns'>) {}

  clear() {
    this.stops = []
  }

  /** False when there is another plan by now. */
  async plan(planned: readonly PlannedStop[], start: RouteStop | null) {
    const { stops } = this
    const located = await Promise.all(planned.map(stop => this.locate(stop)))
    if (stops !== this.stops) return false
    this.stops = start ? [start, ...located] : located
    return true
  }

  /** The ways of the plan, the quickest first; null when it is no longer wanted. */
  async findPlannedRoutes(mostWays?: number): Promise<readonly Route[] | null> {
    const { stops } = this
    try {
      const routes = await this.findRoutes(stops, mostWays)
      return stops === this.stops ? routes : null
    } catch (error) {
      if (stops === this.stops) throw error
      return null
    }
  }

  async findRoutes(stops: readonly RouteStop[], mostWays?: number) {
    if (stops.length < 2) throw new Error('a route needs a start and an end')
    const choice = readRoadChoice(this.profile)
    const network = await openRoads()
    this.signTowns ??= new SignTowns(await this.towns.findLargeTowns(knownTowns))
    return planRoutes(network, stops, choice, this.signTowns, mostWays)
  }

  private async locate(stop: PlannedStop): Promise<RouteStop> {
    const { latitude, longitude, name, city, state } = stop
    if (latitude !== undefined && longitude !== undefined) return { ...stop, latitude, longitude }
    const towns = city && state ? await this.towns.findTowns(`${city}, ${state}`) : []
    // Others only begin like it.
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
