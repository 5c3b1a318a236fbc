import { getMiles, getMilesBeside, type Point, project } from 'app/core/sphere'
import type { RoadNetwork } from './RoadNetwork'

/** A point on a stretch. */
export interface Spot {
  stretch: number
  /** The distance from the point that was asked for. */
  milesBeside: number
  /** The distance from the start of the stretch, along the road. */
  milesAlong: number
}

const milesPerDegree = 69
/** Most places have a road within this distance. */
export const nearMiles = 3

/** Returns the nearest point of each stretch within the distance, nearest first. */
export function findNearby(network: RoadNetwork, point: Point, maxMiles: number) {
  const spots: Spot[] = []
  for (const stretch of network.findIn(getBoxAround(point, maxMiles))) {
    const spot = findSpot(network, stretch, point, maxMiles)
    if (spot) spots.push(spot)
  }
  return spots.sort((a, b) => a.milesBeside - b.milesBeside)
}

/** Returns the nearest point of a stretch, or null if it is farther away than `maxMiles`. */
export function findSpot(
  network: RoadNetwork,
  stretch: number,
  point: Point,
  maxMiles = Number.POSITIVE_INFINITY,
): Spot | null {
  const line = network.readShape(2 * stretch)
  let milesBeside = maxMiles
  let nearest = -1
  for (let index = 1; index < line.length; index++) {
    const miles = getMilesBeside(point, line[index - 1], line[index])
    if (miles <= milesBeside) [nearest, milesBeside] = [index, miles]
  }
  if (nearest < 0) return null
  let [length, before] = [0, 0]
  for (let index = 1; index < line.length; index++) {
    const [from, to] = [line[index - 1], line[index]]
    const miles = getMiles(from, to)
    if (index === nearest) before = length + miles * project(point, from, to)
    length += miles
  }
  // According to signs and maps, the road is a little longer than its simplified line.
  const milesAlong = length && (before / length) * network.getMiles(2 * stretch)
  return { stretch, milesBeside, milesAlong }
}

export function getBoxAround({ latitude, longitude }: Point, miles: number) {
  const height = miles / milesPerDegree
  const width = height / Math.cos((latitude * Math.PI) / 180)
  return {
    south: latitude - height,
    north: latitude + height,
    west: longitude - width,
    east: longitude + width,
  }
}
