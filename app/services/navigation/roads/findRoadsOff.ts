import { getMiles } from 'app/core/sphere'
import type { RoadNetwork } from './RoadNetwork'
import type { Segment } from './route'

/** A segment that ends farther from the next junction ends on its road, at an exit or a crossing. */
const junctionMiles = 0.02

/**
 * The lanes on which a truck goes on that doesn't turn with its way, where that comes from one segment to
 * the next, begins or ends.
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
