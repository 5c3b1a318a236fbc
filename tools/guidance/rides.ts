import { getHeading, getMiles, getTurn, interpolate, type Point } from 'app/core/sphere'
import { Guidance } from 'app/services/navigation/Guidance'
import { readRoadChoice } from 'app/services/navigation/readRoadChoice'
import type { RoadNetwork } from 'app/services/navigation/roads/RoadNetwork'
import { planRoutes, type Route } from 'app/services/navigation/roads/route'
import { SignTowns } from 'app/services/navigation/roads/SignTowns'
import type { Random } from 'simulation/testing/random'

/** The distance between two positions: two seconds at 65 mph. */
const stepMiles = 0.036
const [shortestMiles, longestMiles] = [20, 300]
/** How far a stop can be from its road, in hundredths of a degree. */
const farthestStop = 2
const milesPerDegree = 69

/** Plans a route between two random places in the country. */
export async function planRoute(network: RoadNetwork, random: Random): Promise<Route> {
  const pickStop = () => {
    const { latitude, longitude } = network.getJunction(
      network.getStart(random.number(0, 2 * network.count - 1)),
    )
    const shift = () => random.number(-10 * farthestStop, 10 * farthestStop) / 1000
    return { latitude: latitude + shift(), longitude: longitude + shift() }
  }
  while (true) {
    const stops = [pickStop(), pickStop()]
    const miles = getMiles(stops[0], stops[1])
    if (miles < shortestMiles || miles > longestMiles) continue
    // Some stops are on islands.
    const routes = planRoutes(network, stops, readRoadChoice({}), new SignTowns([]))
    const [route] = await routes.catch(() => [])
    if (route) return route
  }
}

/** Returns the line that a truck drives if it follows the route. Streets lead around a corner. */
export const getLine = ({ segments }: Pick<Route, 'segments'>) =>
  segments.flatMap(({ lane, points }) => {
    const [from, to] = [points[0], points.at(-1)!]
    return lane === null ? [from, { latitude: from.latitude, longitude: to.longitude }, to] : points
  })

/** Returns the positions that are measured along a line. */
export function* drive(line: readonly Point[]) {
  let next = 0
  for (const [index, to] of line.entries()) {
    const from = line[index - 1] ?? to
    const miles = getMiles(from, to)
    for (; next < miles; next += stepMiles) yield interpolate(from, to, next / miles)
    next -= miles
  }
}

/** Returns after how many miles the driver hears that the truck has left its route, or infinity. */
export function listen(guidance: Guidance, positions: Iterable<Point>) {
  let miles = 0
  for (const position of positions) {
    if (!guidance.follow(position, 0)) return miles
    miles += stepMiles
  }
  return Number.POSITIVE_INFINITY
}

export const guide = (route: Route, network: RoadNetwork) => new Guidance(route, network, () => {})

/** Returns the rest of a route, starting at one of its segments. */
export function cutRoute(route: Route, first: number): Route {
  const segments = route.segments.slice(first)
  const miles = segments.reduce((sum, segment) => sum + segment.miles, 0)
  const stops = [segments[0].points[0], route.stops.at(-1)!]
  const turns = route.turns.slice(-1).map(turn => ({ ...turn, miles }))
  return { ...route, segments, stops, turns, miles, legs: [{ miles, hours: 0 }] }
}

/**
 * Finds turns at which another road continues straight on. Returns the segment before each turn and
 * the line of that road.
 */
export function* findTurns(network: RoadNetwork, { segments }: Route, miles: number) {
  for (const [index, { lane }] of segments.entries()) {
    const next = segments[index + 1]?.lane ?? null
    if (lane === null || next === null || next === (lane ^ 1)) continue
    if (network.getEnd(lane) !== network.getStart(next)) continue
    let straight = findStraight(network, lane)
    if (straight === next) continue
    const line: Point[] = []
    for (let driven = 0; straight !== undefined && driven < miles; ) {
      line.push(...network.readShape(straight))
      driven += network.getMiles(straight)
      straight = findStraight(network, straight)
      if (driven >= miles) yield { index, line }
    }
  }
}

/** In degrees. Drivers follow the road that keeps its name rather than the straightest one. */
const nameWeight = 60

function findStraight(network: RoadNetwork, lane: number) {
  const before = network.readShape(lane)
  const heading = getHeading(before.at(-2)!, before.at(-1)!)
  const getWeight = (next: number) => {
    const [from, to] = network.readShape(next)
    const angle = Math.abs(getTurn(heading, getHeading(from!, to!)))
    return (
      angle - (!network.is('nameless', next) && network.sharesName(lane, next) ? nameWeight : 0)
    )
  }
  return Array.from(network.getLanes(network.getEnd(lane)))
    .filter(next => next !== (lane ^ 1))
    .sort((a, b) => getWeight(a) - getWeight(b))[0]
}

/** Returns the positions of a truck whose roads are drawn 0.3 miles off on 2 % of the miles. */
export function* shift(positions: Iterable<Point>, random: Random) {
  const [aside, asideMiles, rampMiles, mostMilesBetween] = [0.3, 1, 0.5, 96]
  const findNext = () => random.number(0, mostMilesBetween)
  let [miles, start, side] = [0, findNext(), 1]
  let last: Point | null = null
  for (const position of positions) {
    const end = start + asideMiles + 2 * rampMiles
    const share = Math.min(1, Math.max(0, Math.min(miles - start, end - miles) / rampMiles))
    const heading = last ? ((getHeading(last, position) + 90 * side) * Math.PI) / 180 : 0
    const degrees = (aside * share) / milesPerDegree
    const shrink = Math.cos((position.latitude * Math.PI) / 180)
    yield {
      latitude: position.latitude + degrees * Math.cos(heading),
      longitude: position.longitude + (degrees * Math.sin(heading)) / shrink,
    }
    last = position
    miles += stepMiles
    if (miles > end) [start, side] = [miles + findNext(), random.pick([-1, 1])]
  }
}
