import { Slices } from 'app/core/async/Slices'
import { getMiles, type Point } from 'app/core/sphere'
import { describeTurns, type TurnIcon } from './describeTurns'
import { findAccesses, findDriven, streetFactor } from './findAccess'
import { localMph, type Path, type PathEnd } from './findPath'
import { findPaths, getHours } from './findPaths'
import type { RoadChoice } from './RoadChoice'
import type { RoadNetwork } from './RoadNetwork'
import type { SignTowns } from './SignTowns'
import { cutLane } from './shapes'

export interface RouteStop extends Point {
  name?: string | null
  city?: string | null
  state?: string | null
  /** The direction in which the truck is driving. If set, the route starts on its current road. */
  heading?: number
}

/** A part of a route. */
export interface Segment {
  /** The lane that the truck takes. Null between a stop and the nearest road. */
  lane: number | null
  /** The line of the segment, including both ends. */
  points: readonly Point[]
  miles: number
  hours: number
}

export interface Turn extends Point {
  /** From the start of the route. */
  miles: number
  hours: number
  /** For example, "Exit 48 to I-91 North toward Hartford". */
  instruction: string
  /** The road that the turn leads to. */
  road: string
  icon: TurnIcon
  /** True if the truck is on a freeway before the turn. */
  isOnFreeway: boolean
}

export interface Leg {
  miles: number
  hours: number
}

export interface Route {
  id: string
  segments: readonly Segment[]
  turns: readonly Turn[]
  /** One for each stop after the start. */
  legs: readonly Leg[]
  stops: readonly RouteStop[]
  miles: number
  hours: number
}

/** No road is known from which a truck could reach the stop. */
export class NoRoadError extends Error {
  constructor(
    stop: RouteStop,
    /** The index of the stop in the request. */
    readonly index: number,
  ) {
    super(`no road near ${stop.latitude}, ${stop.longitude}`)
  }
}

/** A stop that is closer to its road than this is right beside it. */
const atRoadMiles = 0.05

let lastId = 0

/**
 * Returns the routes through all stops, quickest first. There are only alternatives if the route
 * has a single destination.
 */
export async function planRoutes(
  network: RoadNetwork,
  stops: readonly RouteStop[],
  choice: RoadChoice,
  towns: SignTowns,
  maxRoutes = 3,
): Promise<readonly Route[]> {
  const slices = new Slices()
  const findEnd = async (index: number): Promise<PathEnd> => {
    const place = stops[index]
    const accesses = await findAccesses(network, place, choice, slices)
    if (accesses.length === 0) throw new NoRoadError(place, index)
    return { place, accesses }
  }
  const ends: PathEnd[] = []
  for (const [index, place] of stops.entries()) {
    const { heading } = place
    const driven = heading === undefined ? null : findDriven(network, place, heading)
    ends.push(driven ? { place, accesses: [driven] } : await findEnd(index))
  }

  const maxPaths = stops.length > 2 ? 1 : maxRoutes
  const legs: (readonly Path[])[] = []
  for (const [index, to] of ends.slice(1).entries()) {
    const find = (from: PathEnd) => findPaths(network, from, to, choice, slices, maxPaths)
    let paths = await find(ends[index])
    // The truck is on a road that is closed to trucks, and that only leads to other closed ones.
    const hasStrayed = paths.length === 0 && stops[index].heading !== undefined
    // Let it leave by the streets, like a truck that is parked there.
    if (hasStrayed) paths = await find(await findEnd(index))
    if (paths.length === 0) throw new Error('no way leads there')
    legs.push(paths)
  }
  const choices = legs.length === 1 ? legs[0].map(path => [path]) : [legs.map(paths => paths[0])]
  const routes: Route[] = []
  for (const paths of choices)
    routes.push(await createRoute(network, stops, paths, choice, towns, slices))
  return routes
}

async function createRoute(
  network: RoadNetwork,
  stops: readonly RouteStop[],
  paths: readonly Path[],
  choice: RoadChoice,
  towns: SignTowns,
  slices: Slices,
): Promise<Route> {
  const segments: Segment[] = []
  const turns: Turn[] = []
  const legs: Leg[] = []
  let [miles, hours] = [0, 0]
  const add = (segment: Segment) => {
    segments.push(segment)
    miles += segment.miles
    hours += segment.hours
  }
  const addLocal = (miles: number, from: Point, to: Point) => {
    if (miles < atRoadMiles) return
    add({ lane: null, points: [from, to].map(pickPoint), miles, hours: miles / localMph })
  }
  const addTurn = (point: Point, turn: Omit<Turn, keyof Point | 'miles' | 'hours'>) =>
    turns.push({ ...pickPoint(point), miles, hours, ...turn })

  for (const [index, path] of paths.entries()) {
    const [start, end] = [stops[index], stops[index + 1]]
    const [before, beforeHours] = [miles, hours]
    // Both stops are at the same place beside the road, so the truck doesn't have to take it.
    const isNextDoor = path.parts.length === 0
    if (isNextDoor) addLocal(streetFactor * getMiles(start, end), start, end)
    else if (path.from.lane === null) addLocal(path.from.miles, start, path.from.point)
    const roadTurns = describeTurns(network, path, towns, nameStop(end), end.city ?? '')
    const takeTurn = (at: number, point: Point) => {
      if (roadTurns[0]?.index !== at) return
      const { instruction, road, icon } = roadTurns.shift()!
      const previous = path.parts[at - 1]
      const isOnFreeway = previous !== undefined && network.is('freeway', previous.lane)
      addTurn(point, { instruction, road, icon, isOnFreeway })
    }
    for (const [at, part] of path.parts.entries()) {
      if (slices.isOver) await slices.rest()
      const points = cutLane(network, part.lane, part.start, part.end)
      takeTurn(at, points[0])
      const { lane } = part
      add({ lane, points, miles: part.end - part.start, hours: getHours(network, part, choice) })
    }
    takeTurn(path.parts.length, path.to.point)
    if (!isNextDoor) addLocal(path.to.miles, path.to.point, end)
    const isLast = index === paths.length - 1
    const icon = isLast ? 'turnIconEndPointFlag' : 'turnIconIntermediateStopFlag'
    const instruction = `Arrive at ${nameStop(end)}`
    addTurn(end, { instruction, road: '', icon, isOnFreeway: false })
    legs.push({ miles: miles - before, hours: hours - beforeHours })
  }
  return { id: `${++lastId}`, segments, turns, legs, stops, miles, hours }
}

const nameStop = ({ name, city, state }: RouteStop) =>
  name || (city && [city, state].filter(Boolean).join(', ')) || 'the destination'

const pickPoint = ({ latitude, longitude }: Point) => ({ latitude, longitude })
