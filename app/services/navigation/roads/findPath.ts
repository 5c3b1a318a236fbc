import type { Slices } from 'app/core/async/Slices'
import type { Point } from 'app/core/sphere'
import { findContinuation } from './describeTurns'
import type { Access } from './findAccess'
import { LaneHeap } from './LaneHeap'
import { getMph, type RoadChoice } from './RoadChoice'
import { exitMiles, type RoadNetwork, roadFlags, unit } from './RoadNetwork'

/** A lane, or a part of it. Both ends are in miles from the start of the lane. */
export interface Part {
  lane: number
  start: number
  end: number
}

export interface Path {
  from: Access
  to: Access
  parts: readonly Part[]
}

export interface PathEnd {
  place: Point
  accesses: readonly Access[]
}

/** How much time a change of road counts for. Prevents zigzags between parallel roads. */
const changeHours = 1.5 / 60
const freewayChangeHours = 0.6 / 60
/** Turning around counts for this much, so that only trucks driving the wrong way do it. */
const turnHours = 5 / 60
/** How long a truck waits at an open border. */
const customsHours = 0.5
/** How much time a closed border or an unwanted ferry counts for, so that it is a last resort. */
const lastResortHours = 24
/** Roads of earlier routes seem this much longer, so that an alternative avoids them. */
const reuseFactor = 1.4

/** The speed between a place and the nearest road. */
export const localMph = 35
/** Measured in a straight line, hardly any route is quicker than this. */
const fastestMph = 55
const diameterInMiles = 2 * 3959

/**
 * In hours, by the reach that the network has for a stretch. No good route uses a stretch that is
 * farther than this from both ends of the route. A third is added for trucks that avoid some roads.
 */
const reaches = [0, 0.25, 0.5, 1, 2, 4, 8, 16, Number.POSITIVE_INFINITY].map(
  hours => (4 / 3) * hours + 0.15,
)

/** How many lanes to look at before checking the time. */
const stepSize = 16

/** A possible start of the route. */
interface Seed {
  access: Access
  /** The first parts of the route. The search starts at the end of the last one. */
  parts: readonly Part[]
}

/** A possible end of the route. `last` is the lane before it, or the seed. */
interface Arrival extends Part {
  access: Access
  last: number
}

/**
 * Returns the quickest route, or null if there is none. Avoids `used` stretches if that costs
 * little time.
 *
 * The search goes from lane to lane, not from junction to junction. This way, a change of road
 * costs time, and no truck turns around on a freeway.
 */
export async function findPath(
  network: RoadNetwork,
  from: PathEnd,
  to: PathEnd,
  choice: RoadChoice,
  slices: Slices,
  used: Uint8Array,
  skipsFarRoads: boolean,
): Promise<Path | null> {
  const { ends, exits, exitOffsets, flags, mph, hundredths, reach, groups } = network.columns
  const count = 2 * network.count
  const speed = Math.min(fastestMph, choice.maxMph)
  const estimate = createEstimate(network, to.place, speed)
  const canTurn = from.accesses.some(({ lane }) => lane !== null)
  const forbidden = roadFlags.noTrucks | (choice.hasHazmat ? roadFlags.noHazmat : 0)
  const lastStretches = new Set(to.accesses.map(({ stretch }) => stretch))

  /** The hours to the end of each lane, plus everything that makes the route seem longer. */
  const weights = new Float32Array(count).fill(Number.POSITIVE_INFINITY)
  const hours = new Float32Array(count)
  /** The lane before each lane. A number below 0 stands for a seed. */
  const previous = new Int32Array(count)
  const isDone = new Uint8Array(count)
  const seeds: Seed[] = []
  const arrivals: Arrival[] = []
  const open = new LaneHeap()

  const arrive = (lane: number, start: number, last: number, before: number, pace: number) => {
    for (const access of to.accesses) {
      const end = toLane(network, access, lane)
      if (access.stretch !== lane >> 1 || end < start) continue
      const weight = before + (end - start) * pace + access.miles / localMph
      open.push(weight, count + arrivals.length)
      arrivals.push({ lane, start, end, access, last })
    }
  }
  const enter = (
    lane: number,
    start: number,
    last: number,
    before: number,
    hoursBefore: number,
  ) => {
    const stretch = lane >> 1
    // In hours per mile, including what makes the road seem longer.
    let pace = 1 / getMph(network, lane, choice)
    if (flags[stretch] & roadFlags.toll) pace *= choice.tollFactor
    if (used[stretch]) pace *= reuseFactor
    if (lastStretches.has(stretch)) arrive(lane, start, last, before, pace)
    const miles = hundredths[stretch] / 100 - start
    const weight = before + miles * pace
    if (weight >= weights[lane]) return
    weights[lane] = weight
    hours[lane] = hoursBefore + miles / mph[stretch]
    previous[lane] = last
    open.push(weight + estimate(ends[lane ^ 1]), lane)
  }

  const addSeed = (access: Access, parts: readonly Part[], before: number) => {
    const { lane, end } = parts.at(-1)!
    seeds.push({ access, parts })
    enter(lane, end, -seeds.length, before, before)
  }
  for (const access of from.accesses) {
    if (access.lane === null) {
      for (const lane of [2 * access.stretch, 2 * access.stretch + 1]) {
        const start = toLane(network, access, lane)
        addSeed(access, [{ lane, start, end: start }], access.miles / localMph)
      }
      continue
    }
    const parts = followPastRamps(network, access.lane, toLane(network, access, access.lane))
    addSeed(access, parts, access.miles / localMph)
    const { lane, start, end } = parts.at(-1)!
    // Don't let a truck turn around on a road that is closed to it.
    if (flags[lane >> 1] & forbidden) continue
    // The next exit may come before the next junction.
    const length = network.getMiles(lane)
    const exit = network.readExits(lane).find(({ miles }) => miles > end && miles < length)
    if (!exit) continue
    const back = length - exit.miles
    const turned = [
      { lane, start, end: exit.miles },
      { lane: lane ^ 1, start: back, end: back },
    ]
    const hours = (exit.miles - end) / getMph(network, lane, choice) + turnHours
    addSeed(access, [...parts.slice(0, -1), ...turned], hours)
  }

  for (let steps = 1, lane = open.pop(); lane !== undefined; steps++, lane = open.pop()) {
    if (lane >= count) return unwind(network, seeds, arrivals[lane - count], previous)
    if (steps % stepSize === 0 && slices.isOver) await slices.rest()
    if (isDone[lane]) continue
    isDone[lane] = 1
    const stretch = lane >> 1
    const before = weights[lane]
    const hoursBefore = hours[lane]
    const junction = ends[lane ^ 1]
    const lastExit = exitOffsets[junction + 1]
    for (let index = exitOffsets[junction]; index < lastExit; index++) {
      const next = exits[index]
      const nextStretch = next >> 1
      const marks = flags[nextStretch]
      if (isDone[next] || marks & forbidden) continue
      const limit = skipsFarRoads ? reaches[reach[nextStretch]] : Number.POSITIVE_INFINITY
      // The route may end long before the end of the last stretch, so never skip that one.
      const isFar = hoursBefore > limit && estimate(ends[next ^ 1]) > limit
      if (isFar && !lastStretches.has(nextStretch)) continue
      let change = 0
      if (next === (lane ^ 1)) {
        if (!canTurn) continue
        change = turnHours
      } else if (groups[stretch] !== groups[nextStretch] && !(marks & roadFlags.nameless)) {
        const isFreeway = flags[stretch] & marks & roadFlags.freeway
        if (!network.sharesName(lane, next)) change = isFreeway ? freewayChangeHours : changeHours
      }
      const crossesBorder = (flags[stretch] ^ marks) & roadFlags.canada
      if (crossesBorder) change += choice.bordersOpen ? customsHours : lastResortHours
      if (marks & roadFlags.ferry && choice.ferriesDiscouraged) change += lastResortHours
      enter(next, 0, lane, before + change, hoursBefore)
    }
  }
  return null
}

/** Returns where an access is on a lane, in miles from the start of the lane. */
const toLane = (network: RoadNetwork, { milesAlong }: Access, lane: number) =>
  lane & 1 ? network.getMiles(lane) - milesAlong : milesAlong

/**
 * Returns the parts of the road that a moving truck can no longer avoid. On a freeway, it has already
 * passed the ramps of the nearest exits. The parts end before a toll, a border or a closed road,
 * because the truck may still be able to leave before it.
 */
function followPastRamps(network: RoadNetwork, lane: number, start: number) {
  const { flags } = network.columns
  const parts: Part[] = []
  let end = start + (network.is('freeway', lane) ? exitMiles : 0)
  for (let next = lane; ; start = 0) {
    const length = network.getMiles(next)
    parts.push({ lane: next, start, end: Math.min(end, length) })
    const continuation = end > length && findContinuation(network, next)
    if (!continuation || flags[continuation.lane >> 1] !== flags[lane >> 1]) return parts
    next = continuation.lane
    end -= length
  }
}

function unwind(
  network: RoadNetwork,
  seeds: readonly Seed[],
  { lane, start, end, access: to, last }: Arrival,
  previous: Int32Array,
): Path {
  const parts: Part[] = [{ lane, start, end }]
  let before = last
  for (; before >= 0; before = previous[before])
    parts.push({ lane: before, start: 0, end: network.getMiles(before) })
  const { access: from, parts: first } = seeds[-before - 1]
  parts.at(-1)!.start = first.at(-1)!.start
  parts.push(...first.slice(0, -1).reverse())
  return { from, to, parts: parts.reverse().filter(part => part.end > part.start) }
}

/** Returns a function that estimates the fewest hours from a junction to the destination. */
function createEstimate(network: RoadNetwork, { latitude, longitude }: Point, speed: number) {
  const { latitudes, longitudes } = network.columns
  const known = new Float32Array(latitudes.length).fill(-1)
  const radians = Math.PI / 180
  const step = unit * radians
  const goalY = latitude * radians
  const goalX = longitude * radians
  const goalCos = Math.cos(goalY)
  return (junction: number) => {
    if (known[junction] >= 0) return known[junction]
    const y = latitudes[junction] * step
    const north = Math.sin((y - goalY) / 2)
    const east = Math.sin((longitudes[junction] * step - goalX) / 2)
    const arc = Math.asin(Math.sqrt(north * north + goalCos * Math.cos(y) * east * east))
    known[junction] = (diameterInMiles * arc) / speed
    return known[junction]
  }
}
