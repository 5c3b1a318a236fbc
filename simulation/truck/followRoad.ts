/*
 * Plans a route and cuts each moving leg into pieces with their own heading, one for each stretch
 * between two points of the route. The place on the route carries over from one leg to the next,
 * so the legs have to be handled in order. The returned start and legs belong together, as the
 * headings are only right from that start.
 */
import { getHeading, getMiles, interpolate, type Point } from 'app/core/sphere'
import { MilesToKm } from 'app/core/units'
import { readRoadChoice } from 'app/services/navigation/readRoadChoice'
import { openRoads } from 'app/services/navigation/roads/openRoads'
import { planRoutes } from 'app/services/navigation/roads/route'
import { SignTowns } from 'app/services/navigation/roads/SignTowns'
import type { Leg } from './Truck'

/** The start and end of a drive along the highways. */
export type Road = readonly [from: Point, to: Point]

/** Puts a drive on the route that the navigation plans, so the truck follows the road's bends. */
export async function followRoad(road: Road, legs: readonly Leg[]) {
  const [route] = await planRoutes(await openRoads(), road, readRoadChoice({}), new SignTowns([]))
  // Segments whose lane is null add no points to the line.
  const line = route!.segments.flatMap(({ lane, points }) => (lane === null ? [] : points))
  const [start] = line as [Point]
  let place = start
  let next = 1
  const follow = (leg: Leg) => {
    const { speed = 0 } = leg
    const pieces: Leg[] = []
    let { minutes } = leg
    while (speed > 0 && minutes > 0 && next < line.length) {
      const end = line[next]
      // The minutes to the next point: one mile is about 1.61 km, which takes 0.92 minutes at 105
      // km/h.
      const needed = (60 * getMiles(place, end) * MilesToKm) / speed
      const driven = Math.min(needed, minutes)
      const heading = getHeading(place, end)
      // Two equal points need no time, so they add no piece.
      if (driven > 0) pieces.push({ ...leg, minutes: driven, heading })
      minutes -= driven
      if (driven < needed) place = interpolate(place, end, driven / needed)
      else [place, next] = [end, next + 1]
    }
    // A stand has no pieces and is kept as it is. A leg that reaches the end of the road loses its
    // remaining minutes.
    return pieces.length > 0 ? pieces : [leg]
  }
  return {
    start: { latitude: start.latitude, longitude: start.longitude },
    legs: legs.flatMap(follow),
  }
}
