import { Slices } from 'app/core/async/Slices'
import type { Box, Point } from 'app/core/sphere'
import type { MapArea } from 'app/platform/mapCanvas/types'
import type { Rank, RoadNetwork } from 'app/services/navigation/roads/RoadNetwork'

/** The zooms from which roads of a rank are drawn. */
export const roadZooms = { usHighway: 5.5, stateRoad: 7.5, local: 9 }

/** Returns the rank of the least important roads that are drawn at this zoom. */
export function getLowestRank(zoom: number): Rank {
  if (zoom >= roadZooms.local) return 'local'
  if (zoom >= roadZooms.stateRoad) return 'stateRoad'
  return zoom >= roadZooms.usHighway ? 'usHighway' : 'interstate'
}

/**
 * On a distant map, a shorter freeway would be isolated, because the road it belongs to isn't
 * drawn.
 */
const leastFreewayMiles = 10

/**
 * Returns the smallest visible distance in degrees. Points closer to the previous one can be left
 * out, even if the map is zoomed in by one step.
 */
const getDetail = (zoom: number) => 0.5 * (360 / 512 / 2 ** (zoom + 1))

/** Returns the roads in an area, as the text of the features that the map's layers draw. */
export async function writeRoads(network: RoadNetwork, area: MapArea): Promise<readonly string[]> {
  const slices = new Slices()
  const detail = getDetail(area.zoom)
  const left = new Set<number>()
  for (const stretch of network.findIn(area, getLowestRank(area.zoom))) {
    if (isIn(network, stretch, area)) left.add(stretch)
    if (slices.isOver) await slices.rest()
  }
  const pieces: string[] = []
  for (const stretch of left) {
    const lanes = takeRoad(network, stretch, left)
    const road = describeRoad(network, lanes[0])
    if (area.zoom < roadZooms.stateRoad && isShortFreeway(network, lanes[0])) {
      if (road.shield !== 'usHighway') continue
      // Otherwise, the highway would have a gap.
      road.kind = 'usHighway'
    }
    const points = thin(
      lanes.flatMap(lane => network.readShape(lane)),
      detail,
    )
    pieces.push(`${pieces.length ? ',' : ''}${writeLine(points, road)}`)
    if (slices.isOver) await slices.rest()
  }
  return ['{"type":"FeatureCollection","features":[', ...pieces, ']}']
}

function isIn(network: RoadNetwork, stretch: number, { south, west, north, east }: Box) {
  const from = network.getJunction(network.getStart(2 * stretch))
  const to = network.getJunction(network.getEnd(2 * stretch))
  return (
    Math.max(from.latitude, to.latitude) >= south &&
    Math.min(from.latitude, to.latitude) <= north &&
    Math.max(from.longitude, to.longitude) >= west &&
    Math.min(from.longitude, to.longitude) <= east
  )
}

/**
 * Joins a stretch with the stretches before and after it that are the same road. A few long lines
 * are drawn faster than many short ones.
 */
function takeRoad(network: RoadNetwork, stretch: number, left: Set<number>) {
  const follow = (start: number) => {
    const lanes = [start]
    for (let lane: number | undefined = start; lane !== undefined; ) {
      const last: number = lane
      lane = network
        .getLanes(network.getEnd(last))
        .find(next => left.has(next >> 1) && network.isSameRoad(last, next))
      if (lane === undefined) break
      left.delete(lane >> 1)
      lanes.push(lane)
    }
    return lanes
  }
  left.delete(stretch)
  const ahead = follow(2 * stretch)
  const behind = follow(2 * stretch + 1).slice(1)
  return [...behind.reverse().map(lane => lane ^ 1), ...ahead]
}

/**
 * Returns true for a freeway that is short, including the freeways that continue it under one of
 * its names.
 */
function isShortFreeway(network: RoadNetwork, lane: number) {
  if (network.getRank(lane) !== 'freeway') return false
  let miles = -network.getMiles(lane)
  for (const start of [lane, lane ^ 1]) {
    for (let next: number | undefined = start; next !== undefined; ) {
      const last: number = next
      miles += network.getMiles(last)
      if (miles >= leastFreewayMiles) return false
      next = network
        .getLanes(network.getEnd(last))
        .find(
          other =>
            other !== (last ^ 1) &&
            ['interstate', 'freeway'].includes(network.getRank(other)) &&
            network.sharesName(last, other),
        )
    }
  }
  return true
}

function thin(points: readonly Point[], detail: number) {
  let last = points[0]
  return points.filter((point, index) => {
    const isFar =
      Math.abs(point.latitude - last.latitude) > detail ||
      Math.abs(point.longitude - last.longitude) > detail
    if (!isFar && index > 0 && index < points.length - 1) return false
    last = point
    return true
  })
}

interface RoadProperties {
  kind: Rank | 'ferry' | 'street'
  shield?: string
  number?: string
}

function describeRoad(network: RoadNetwork, lane: number): RoadProperties {
  if (network.is('ferry', lane)) return { kind: 'ferry' }
  if (network.is('nameless', lane)) return { kind: 'street' }
  const names = network.readSigns(lane).map(({ name }) => name)
  return { kind: network.getRank(lane), ...findShield(names) }
}

/**
 * Returns the first number of a road. Names without a number get no shield, because they would hide
 * the roads.
 */
function findShield(names: readonly string[]) {
  for (const name of names) {
    const [, system, number] = /^([A-Z]+-|Loop )(\d+[A-Z]?(?: [A-Z]\w+)?)$/.exec(name) ?? []
    if (!number) continue
    if (number.includes(' ')) return { shield: 'plate', number }
    return {
      shield: system === 'I-' ? 'interstate' : system === 'US-' ? 'usHighway' : 'plate',
      number,
    }
  }
  return {}
}

const writeLine = (points: readonly Point[], properties: object) =>
  `{"type":"Feature","properties":${JSON.stringify(properties)},"geometry":{"type":"LineString","coordinates":[${points.map(writePoint).join()}]}}`

const writePoint = ({ latitude, longitude }: Point) =>
  `[${longitude.toFixed(4)},${latitude.toFixed(4)}]`
