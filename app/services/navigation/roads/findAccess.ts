import type { Slices } from 'app/core/async/Slices'
import { getHeading, getMiles, getTurn, type Point } from 'app/core/sphere'
import { findCountry } from 'app/models/account/ProfileOptions'
import { findNearby, findSpot, getBoxAround, nearMiles, type Spot } from './findNearby'
import { isUsable, type RoadChoice } from './RoadChoice'
import type { RoadNetwork } from './RoadNetwork'
import { cutLane } from './shapes'

/** Where a truck gets on or off the roads. */
export interface Access {
  stretch: number
  /** From the start of the stretch. */
  milesAlong: number
  point: Point
  /** As the crow flies from the place that it belongs to. */
  miles: number
  /** The only lane that the truck can take, because it drives there. */
  lane: number | null
}

/** Without any road so near, no way leads there for a truck. */
const maxMiles = 60
const searchMiles = [nearMiles, 15, maxMiles]
/** The nearest road may lead the wrong way, so others that aren't much farther are tried, too. */
const extraMiles = 0.6
/** With more of it in between, a road lies on another shore. */
const maxWaterMiles = 0.5
/** A truck that drives is so near to its road, and follows it so well. */
const [drivingMiles, drivingDegrees] = [0.3, 50]

/** The accesses of a place, the nearest first. */
export async function findAccesses(
  network: RoadNetwork,
  place: Point & { state?: string | null },
  choice: RoadChoice,
  slices: Slices,
) {
  const country = getCountry(place) ?? findRoadCountry(network, place)
  const isAllowed = (stretch: number) => {
    const lane = 2 * stretch
    return (
      isUsable(network, lane, choice) &&
      !network.is('ferry', lane) &&
      !network.is('ramp', lane) &&
      // Those that are no freeways lead over bridges and through tunnels.
      (!network.is('toll', lane) || network.is('freeway', lane)) &&
      (!country || country === getRoadCountry(network, stretch))
    )
  }
  const measureWater = network.coast.measureFrom(place)
  for (const miles of searchMiles) {
    await slices.rest()
    const found: Access[] = []
    for (const stretch of network.findIn(getBoxAround(place, miles))) {
      const spot = isAllowed(stretch) && findSpot(network, stretch, place, miles)
      if (spot) found.push(...getAccesses(network, place, spot))
      if (slices.isOver) await slices.rest()
    }
    found.sort((a, b) => a.miles - b.miles)
    const accesses: Access[] = []
    for (const access of found) {
      if (access.miles > Math.min(miles, (accesses[0]?.miles ?? miles) + extraMiles)) break
      if (measureWater(access.point) <= maxWaterMiles) accesses.push(access)
      if (slices.isOver) await slices.rest()
    }
    if (accesses.length > 0) return accesses
  }
  return []
}

/** The road that a truck drives on at the moment; null when it seems to be on none. */
export function findDriven(network: RoadNetwork, place: Point, heading: number): Access | null {
  for (const { stretch, milesAlong, milesBeside } of findNearby(network, place, drivingMiles)) {
    const point = getPlace(network, stretch, milesAlong)
    const ahead = getPlace(network, stretch, milesAlong + 0.1)
    const behind = getPlace(network, stretch, milesAlong - 0.1)
    const turn = Math.abs(getTurn(heading, getHeading(behind, ahead)))
    if (Math.min(turn, 180 - turn) > drivingDegrees) continue
    const lane = 2 * stretch + (turn > 90 ? 1 : 0)
    return { stretch, milesAlong, point, miles: milesBeside, lane }
  }
  return null
}

/** Freeways have theirs at the exits alone. */
function getAccesses(network: RoadNetwork, place: Point, { stretch, milesAlong }: Spot) {
  const places = network.is('freeway', 2 * stretch)
    ? network.readExits(2 * stretch).map(({ miles }) => miles)
    : [milesAlong]
  return places.map((milesAlong): Access => {
    const point = getPlace(network, stretch, milesAlong)
    return { stretch, milesAlong, point, miles: getMiles(place, point), lane: null }
  })
}

const getPlace = (network: RoadNetwork, stretch: number, miles: number) =>
  cutLane(network, 2 * stretch, miles, miles)[0]!

/** The place database has Newfoundland as NF, but others write NL, as for Nuevo León. */
const getCountry = ({ state, latitude }: Point & { state?: string | null }) =>
  state === 'NL' && latitude > 40 ? 'CA' : findCountry(state ?? '')

const getRoadCountry = (network: RoadNetwork, stretch: number) =>
  network.is('canada', 2 * stretch) ? 'CA' : 'US'

/** Of the nearest road; null without one. */
function findRoadCountry(network: RoadNetwork, place: Point) {
  const [nearest] = findNearby(network, place, nearMiles)
  return nearest ? getRoadCountry(network, nearest.stretch) : null
}
