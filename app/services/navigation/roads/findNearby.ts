import { getMiles, getMilesBeside, type Point, project } from 'app/core/sphere'
import type { RoadNetwork } from './RoadNetwork'

/** A point of a stretch. */
export interface Spot {
  stretch: number
  /** How far that is from the point asked for. */
  milesBeside: number
  /** From the start of the stretch, along it. */
  milesAlong: number
}

const milesPerDegree = 69
/** Most places have a road so near. */
export const nearMiles = 3

/** Each stretch that comes so near, with its nearest point; the nearest first. */
export function findNearby(network: RoadNetwork, point: Point, maxMiles: number) {
  const spots: Spot[] = []
  for (const stretch of network.findIn(getBoxAround(point, maxMiles))) {
    const spot = findSpot(network, stretch, point, maxMiles)
    if (spot) spots.push(spot)
  }
  return spots.sort((a, b) => a.milesBeside - b.milesBeside)
}

/** The nearest point of a stretch; null when it is farther than that. */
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
    const miles = getMilesBeside(point, line[index - 1]!, line[index]!)
    if (miles <= milesBeside) [nearest, milesBeside] = [index, miles]
  }
  if (nearest < 0) return null
  let [length, before] = [0, 0]
  for (let index = 1; index < line.length; index++) {
    const [from, to] = [line[index - 1]!, line[index]!]
    const miles = getMiles(from, to)
    if (index === nearest) before = length + miles * project(point, from, to)
    length += miles
  }
  // Signs and maps tell a little more than the simplified line.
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
