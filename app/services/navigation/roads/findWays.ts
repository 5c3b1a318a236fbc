import type { Slices } from 'app/core/async/Slices'
import { findWay, type Part, type Way, type WayEnd } from './findWay'
import { getMph, type RoadChoice } from './RoadChoice'
import type { RoadNetwork } from './RoadNetwork'

/** An alternative can take this many times as long as the quickest route. */
const maxDetour = 1.35
/** Routes that share more than this are treated as the same. */
const maxShared = 0.8

export const getHours = (network: RoadNetwork, { lane, start, end }: Part, choice: RoadChoice) =>
  (end - start) / getMph(network, lane, choice)

/**
 * Returns the quickest route, then alternatives. The result is empty if the roads don't connect.
 */
export async function findWays(
  network: RoadNetwork,
  from: WayEnd,
  to: WayEnd,
  choice: RoadChoice,
  slices: Slices,
  maxWays: number,
) {
  const ways: Way[] = []
  const used = new Uint8Array(network.count)
  for (let attempt = 0; attempt < maxWays; attempt++) {
    if (slices.isOver) await slices.rest()
    const search = (skipsFarRoads: boolean) =>
      findWay(network, from, to, choice, slices, used, skipsFarRoads)
    // If many roads are forbidden, the only route may use roads that are usually skipped.
    const way = (await search(true)) ?? (attempt === 0 ? await search(false) : null)
    if (!way) break
    if (ways.every(other => isOther(network, way, other, choice))) ways.push(way)
    // Both ends are at the same place, so there are no alternatives.
    if (way.parts.length === 0) break
    for (const { lane } of way.parts) used[lane >> 1] = 1
  }
  return ways
}

function isOther(network: RoadNetwork, way: Way, quickest: Way, choice: RoadChoice) {
  const known = new Set(quickest.parts.map(({ lane }) => lane >> 1))
  const shared = way.parts.filter(({ lane }) => known.has(lane >> 1))
  const sumHours = ({ parts }: Way) =>
    parts.reduce((sum, part) => sum + getHours(network, part, choice), 0)
  return (
    sumMiles(shared) <= maxShared * sumMiles(way.parts) &&
    sumHours(way) <= maxDetour * sumHours(quickest)
  )
}

const sumMiles = (parts: readonly Part[]) =>
  parts.reduce((sum, { start, end }) => sum + end - start, 0)
