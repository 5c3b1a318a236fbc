import { getMiles } from 'app/core/sphere'
import type { RoadNetwork } from './RoadNetwork'
import type { Segment } from './route'

/** A segment that ends farther from a junction than this ends at an exit or a crossing. */
const junctionMiles = 0.02

/**
 * Returns the lanes that a truck takes if it misses the turn from one segment to the next. Also
 * works at the start and the end of a route.
 */
export function findRoadsOff(
  network: RoadNetwork,
  before: Segment | undefined,
  after: Segment | undefined,
) {
  const back = isOnRoad(before) ? before.lane ^ 1 : null
  const ahead = isOnRoad(after) ? after.lane : null
  const lane = back ?? ahead
  const point = before?.points.at(-1) ?? after?.points[0]
  if (lane === null || !point) return []
  const junction = network.getStart(lane)
  const isAtJunction = getMiles(point, network.getJunction(junction)) < junctionMiles
  const lanes = isAtJunction ? Array.from(network.getLanes(junction)) : [lane, lane ^ 1]
  return lanes.filter(other => other !== back && other !== ahead)
}

const isOnRoad = (segment: Segment | undefined): segment is Segment & { lane: number } =>
  typeof segment?.lane === 'number'
