import type { Slices } from 'app/core/async/Slices'
import { findPath, type Part, type Path, type PathEnd } from './findPath'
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
export async function findPaths(
  network: RoadNetwork,
  from: PathEnd,
  to: PathEnd,
  choice: RoadChoice,
  slices: Slices,
  maxPaths: number,
) {
  const paths: Path[] = []
  const used = new Uint8Array(network.count)
  for (let attempt = 0; attempt < maxPaths; attempt++) {
    if (slices.isOver) await slices.rest()
    const search = (skipsFarRoads: boolean) =>
      findPath(network, from, to, choice, slices, used, skipsFarRoads)
    // If many roads are forbidden, the only route may use roads that are usually skipped.
    const path = (await search(true)) ?? (attempt === 0 ? await search(false) : null)
    if (!path) break
    if (paths.every(other => isOther(network, path, other, choice))) paths.push(path)
    // Both ends are at the same place, so there are no alternatives.
    if (path.parts.length === 0) break
    for (const { lane } of path.parts) used[lane >> 1] = 1
  }
  return paths
}

function isOther(network: RoadNetwork, path: Path, quickest: Path, choice: RoadChoice) {
  const known = new Set(quickest.parts.map(({ lane }) => lane >> 1))
  const shared = path.parts.filter(({ lane }) => known.has(lane >> 1))
  const sumHours = ({ parts }: Path) =>
    parts.reduce((sum, part) => sum + getHours(network, part, choice), 0)
  return (
    sumMiles(shared) <= maxShared * sumMiles(path.parts) &&
    sumHours(path) <= maxDetour * sumHours(quickest)
  )
}

const sumMiles = (parts: readonly Part[]) =>
  parts.reduce((sum, { start, end }) => sum + end - start, 0)
