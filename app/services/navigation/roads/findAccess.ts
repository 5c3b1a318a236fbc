import type { Slices } from 'app/core/async/Slices'
import { getHeading, getMiles, getTurn, type Point } from 'app/core/sphere'
import { findNearby, findSpot, getBoxAround, nearMiles, type Spot } from './findNearby'
import { isUsable, type RoadChoice } from './RoadChoice'
import type { RoadNetwork } from './RoadNetwork'
import { cutLane } from './shapes'

/** A point where a truck can get on or off the roads. */
export interface Access {
  stretch: number
  /** From the start of the stretch. */
  milesAlong: number
  point: Point
  /** The distance to the place itself, on streets that aren't known. */
  miles: number
  /** The lane that the truck is already driving on. Null if it can take either one. */
  lane: number | null
}

/** If a place has no road within this distance, trucks can't reach it. */
const maxMiles = 60
const searchMiles = [nearMiles, 8, 20, maxMiles]
/**
 * The nearest road may lead in the wrong direction, so roads up to twice as far away are tried,
 * too. These are the least and the most extra miles.
 */
const [leastExtraMiles, mostExtraMiles] = [0.75, 4]
/** How many times longer streets are than a straight line. */
export const streetFactor = 1.25
/** Two states often have a river between them, so another state's roads count as farther away. */
const otherStateMiles = 3
/** If there is more water than this in between, the road is on another shore. */
const maxWaterMiles = 0.5
/** How close a moving truck is to its road, in miles and in degrees of heading. */
const [drivingMiles, drivingDegrees] = [0.3, 50]

/**
 * Returns where a truck can get on or off near a place, nearest first. All roads are in the same
 * country as the place.
 */
export async function findAccesses(
  network: RoadNetwork,
  place: Point & { state?: string | null },
  choice: RoadChoice,
  slices: Slices,
) {
  const isInUnitedStates = network.coast.isInUnitedStates(place)
  const isInCountry = (stretch: number) => network.is('canada', 2 * stretch) !== isInUnitedStates
  const state = place.state || findState(network, place, isInCountry)
  const isAllowed = (stretch: number) => {
    const lane = 2 * stretch
    return (
      isUsable(network, lane, choice) &&
      !network.is('ferry', lane) &&
      !network.is('ramp', lane) &&
      // Toll roads that aren't freeways are bridges and tunnels.
      (!network.is('toll', lane) || network.is('freeway', lane)) &&
      isInCountry(stretch)
    )
  }
  const measureWater = network.coast.measureFrom(place)
  for (const miles of searchMiles) {
    await slices.rest()
    const found: { access: Access; rating: number }[] = []
    for (const stretch of network.findIn(getBoxAround(place, miles))) {
      const spot = isAllowed(stretch) && findSpot(network, stretch, place, miles)
      for (const access of spot ? getAccesses(network, place, spot) : []) {
        const isOwnState = network.getState(stretch, access.milesAlong) === state
        found.push({ access, rating: access.miles + (isOwnState ? 0 : otherStateMiles) })
      }
      if (slices.isOver) await slices.rest()
    }
    found.sort((a, b) => a.rating - b.rating)
    const accesses: Access[] = []
    const searched = streetFactor * miles
    let limit = Number.POSITIVE_INFINITY
    for (const { access, rating } of found) {
      if (rating > Math.min(limit, searched)) break
      if (measureWater(access.point) <= maxWaterMiles) {
        if (accesses.length === 0)
          limit = rating + Math.min(Math.max(rating, leastExtraMiles), mostExtraMiles)
        accesses.push(access)
      }
      if (slices.isOver) await slices.rest()
    }
    if (accesses.length > 0 && (limit <= searched || miles === maxMiles)) return accesses
  }
  return []
}

/** Returns the road that a truck is driving on, or null if it doesn't seem to be on one. */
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

/**
 * Returns where a truck can get on or off a road: at its nearest point, or on a freeway at all
 * exits that lead to a street.
 */
function getAccesses(network: RoadNetwork, place: Point, { stretch, milesAlong }: Spot) {
  const places = network.is('freeway', 2 * stretch) ? findExits(network, 2 * stretch) : [milesAlong]
  return places.map((milesAlong): Access => {
    const point = getPlace(network, stretch, milesAlong)
    const miles = streetFactor * getMiles(place, point)
    return { stretch, milesAlong, point, miles, lane: null }
  })
}

/** Returns a freeway's exits in miles from its start, without interchanges with other freeways. */
function findExits(network: RoadNetwork, lane: number) {
  const length = network.getMiles(lane)
  const [startsAtStreet, endsAtStreet] = [lane, lane ^ 1].map(lane =>
    hasStreet(network, network.getStart(lane)),
  )
  return network
    .readExits(lane)
    .map(({ miles }) => miles)
    .filter(miles => (miles > 0 || startsAtStreet) && (miles < length || endsAtStreet))
}

/**
 * Returns false if the junction only connects freeways. If just one freeway passes it, its exit is
 * for a street.
 */
function hasStreet(network: RoadNetwork, junction: number) {
  const lanes = network.getLanes(junction)
  return lanes.length <= 2 || lanes.some(lane => !network.is('freeway', lane))
}

const getPlace = (network: RoadNetwork, stretch: number, miles: number) =>
  cutLane(network, 2 * stretch, miles, miles)[0]

/** Returns the state of the nearest road in the country, unless that road is far away. */
function findState(network: RoadNetwork, place: Point, isInCountry: (stretch: number) => boolean) {
  const nearest = findNearby(network, place, nearMiles).find(({ stretch }) => isInCountry(stretch))
  return nearest && network.getState(nearest.stretch, nearest.milesAlong)
}
