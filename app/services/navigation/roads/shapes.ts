import { getMiles, interpolate, type Point } from 'app/core/sphere'
import type { RoadNetwork } from './RoadNetwork'

/** Returns the line of a lane between two points, given in miles from the start of the lane. */
export function cutLane(network: RoadNetwork, lane: number, start: number, end: number) {
  const line = network.readShape(lane)
  const miles = network.getMiles(lane)
  if (start <= 0 && end >= miles) return line
  const lengths = line.slice(1).map((to, index) => getMiles(line[index], to))
  const length = lengths.reduce((sum, part) => sum + part, 0)
  // The road is a little longer than its simplified line.
  const scale = miles && length / miles
  const [from, to] = [start, end].map(value => Math.min(miles, Math.max(0, value)) * scale)
  const points: Point[] = []
  let before = 0
  for (const [index, part] of lengths.entries()) {
    const after = before + part
    const isLast = index === lengths.length - 1
    const pick = (along: number) =>
      interpolate(line[index], line[index + 1], part && Math.min(1, (along - before) / part))
    if (points.length === 0 && (from! < after || isLast)) points.push(pick(from!))
    if (points.length > 0 && (to! <= after || isLast)) return [...points, pick(to!)]
    if (points.length > 0) points.push(line[index + 1])
    before = after
  }
  return points
}
