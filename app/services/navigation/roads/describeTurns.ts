import { getHeading, getTurn, type Point } from 'app/core/sphere'
import type { Part, Path } from './findPath'
import type { RoadNetwork, RoadSign } from './RoadNetwork'
import { type SignTowns, townMiles } from './SignTowns'
import { cutLane } from './shapes'

export type TurnIcon =
  | 'turnIconStartPointFlag'
  | 'turnIconStraight'
  | 'turnIconSlightLeft'
  | 'turnIconSlightRight'
  | 'turnIconTurnLeft'
  | 'turnIconTurnRight'
  | 'turnIconSharpLeft'
  | 'turnIconSharpRight'
  | 'turnIconIntermediateStopFlag'
  | 'turnIconEndPointFlag'
  /** Used if no other icon applies. For example, it isn't known to which side a ramp leads. */
  | 'turnIconUnknown'

/** An instruction before a part of the route. */
export interface RoadTurn {
  /** The index of the part, or the number of parts at the end of the route. */
  index: number
  instruction: string
  road: string
  icon: TurnIcon
}

/** A city that is nearer than this isn't announced, because the truck is already in it. */
const nearMiles = 15
/** If a stop is closer to its road than this, the driver can see where to go. */
const leavingMiles = 0.5
/** If a stop is farther from its road than this, the instruction includes the distance. */
const farMiles = 10
/** How many miles of a beltway decide its compass direction. */
const beltwayMiles = 4
const headings = [
  'north',
  'northeast',
  'east',
  'southeast',
  'south',
  'southwest',
  'west',
  'northwest',
] as const
/** A road that bends less than this goes straight on. */
const straightDegrees = 20
/** If their road bends more than this, drivers may follow a straight one by mistake. */
const bendDegrees = 35
/** A road that bends more than this turns off. */
const turnDegrees = 55

/** Returns the turns of a route, described like on the signs above the road. */
export function describeTurns(
  network: RoadNetwork,
  path: Path,
  towns: SignTowns,
  /** The name of the destination, and the town where it is. */
  goal: string,
  goalTown: string,
) {
  const { parts } = path
  const turns: RoadTurn[] = []
  /** The road that was announced last, and the index of the last part with a name. */
  let said = ''
  let last = -1
  for (const [index, { lane }] of parts.entries()) {
    if (network.is('nameless', lane)) continue
    // Ramps and streets in between are part of the turn.
    const start = last + 1
    last = index
    const sign = findSign(network, lane, said)
    const turn = describeTurn(network, parts, start, index, sign.name, said)
    if (!turn) continue
    said = sign.name
    const road = network.is('ferry', lane)
      ? 'the ferry'
      : describeRoad(network, parts, index, sign, towns, goalTown)
    const { action, icon } = turn
    turns.push({ index: start, instruction: `${action} ${road}`, road: said, icon })
  }
  return [...turns, ...describeLeaving(network, path, last, goal)]
}

/**
 * Returns the name that was announced last if the road still has it, or else its main name. Drivers
 * who join an interstate look for its number, because the signs show it first.
 */
function findSign(network: RoadNetwork, lane: number, said: string) {
  const signs = network.readSigns(lane)
  const [main] = signs
  const joinsInterstate = isInterstate(main!.name) && !isInterstate(said)
  return (!joinsInterstate && signs.find(({ name }) => name === said)) || main!
}

const isInterstate = (name: string) => /^I-\d+[A-Z]?$/.test(name)

/** Returns, for example, "I-80 East toward Davenport", or "I-495 heading west" for a beltway. */
function describeRoad(
  network: RoadNetwork,
  parts: readonly Part[],
  index: number,
  sign: RoadSign,
  towns: SignTowns,
  goal: string,
) {
  if (!sign.direction) return `${sign.name} heading ${findHeading(network, parts, index, sign)}`
  const toward = findTown(network, parts, index, sign, towns, goal)
  return `${sign.name} ${sign.direction}${toward && ` toward ${toward}`}`
}

/** Returns the compass direction of the route's next miles on a road whose signs have none. */
function findHeading(
  network: RoadNetwork,
  parts: readonly Part[],
  first: number,
  { name }: RoadSign,
) {
  const points: Point[] = []
  let miles = 0
  for (const { lane, start, end } of parts.slice(first)) {
    const isSame = network.readSigns(lane).some(sign => sign.name === name)
    if (!isSame || miles >= beltwayMiles) break
    points.push(...cutLane(network, lane, start, Math.min(end, start + beltwayMiles - miles)))
    miles += end - start
  }
  return headings[Math.round(getHeading(points[0], points.at(-1)!) / 45) % headings.length]
}

/**
 * Returns the next city, or the town where the route leaves the road. It never returns the town
 * that the truck is already in.
 */
function findTown(
  network: RoadNetwork,
  parts: readonly Part[],
  first: number,
  { name }: RoadSign,
  towns: SignTowns,
  goal: string,
) {
  const [from] = cutLane(network, parts[first].lane, parts[first].start, parts[first].end)
  const here = towns.find(from!, getCountry(network, parts[first].lane), false)
  let miles = 0
  let junction = 0
  for (let index = first; index < parts.length; index++) {
    const { lane, start, end } = parts[index]
    const before = parts[index - 1]?.lane
    // The truck turns around there, so it doesn't reach a town ahead.
    if (index > first && lane === (before! ^ 1)) return ''
    const isSame =
      index === first ||
      network.hasSameSigns(before!, lane) ||
      network.readSigns(lane).some(sign => sign.name === name)
    if (!isSame) {
      const town = towns.find(network.getJunction(junction), getCountry(network, before!), false)
      return town && town !== here ? town : ''
    }
    junction = network.getEnd(lane)
    miles += end - start
    const city =
      miles > nearMiles &&
      towns.find(network.getJunction(junction), getCountry(network, lane), true)
    if (city && city !== here) return city
  }
  return miles > townMiles ? goal : ''
}

const getCountry = (network: RoadNetwork, lane: number) =>
  network.is('canada', lane) ? 'CA' : 'US'

/**
 * Returns what the driver does to get onto a road, such as "Exit 48 to". Returns null if the driver
 * just follows the road.
 */
function describeTurn(
  network: RoadNetwork,
  parts: readonly Part[],
  start: number,
  index: number,
  name: string,
  /** The name that was announced last. */
  said: string,
): { action: string; icon: TurnIcon } | null {
  const next = parts[index].lane
  const before = parts[start - 1]
  if (!before) return { action: 'Take', icon: 'turnIconStartPointFlag' }
  const { lane, end } = before
  const icon = 'turnIconUnknown'
  if (network.is('ferry', lane) !== network.is('ferry', next)) return { action: 'Take', icon }
  const continueOn = { action: 'Continue on', icon: 'turnIconStraight' } as const
  const hasRamp = index > start
  const continuation = hasRamp ? null : findContinuation(network, lane)
  const isFollowing = continuation?.lane === next
  if (isFollowing && !continuation.isEasyToMiss) return name === said ? null : continueOn
  const exit = findExitNumber(network, lane, end)
  if (next === (lane ^ 1)) return { action: `Turn around${exit && ` at exit ${exit}`} to`, icon }
  if (hasRamp || network.is('freeway', lane) || network.is('freeway', next)) {
    if (!isFollowing) return { action: exit ? `Exit ${exit} to` : 'Take', icon }
    const isOnRoad = network.readSigns(lane).some(sign => sign.name === name)
    return { action: isOnRoad ? 'Stay on' : 'Take', icon }
  }
  const angle = getAngle(network.readShape(lane), network.readShape(next))
  const size = Math.abs(angle)
  if (size < straightDegrees) return continueOn
  const side = angle < 0 ? 'Left' : 'Right'
  const isSlight = size < turnDegrees
  const action = `${isSlight ? 'Keep' : 'Turn'} ${side.toLowerCase()} on`
  if (isSlight) return { action, icon: `turnIconSlight${side}` }
  return { action, icon: size < 120 ? `turnIconTurn${side}` : `turnIconSharp${side}` }
}

/**
 * Returns the lane on which a road continues after its next junction, and whether drivers who
 * follow the road could miss it. Returns null if the road ends there.
 */
export function findContinuation(network: RoadNetwork, lane: number) {
  const shape = network.readShape(lane)
  const lanes = Array.from(network.getLanes(network.getEnd(lane)))
    .filter(next => next !== (lane ^ 1))
    .map(next => ({ next, bend: Math.abs(getAngle(shape, network.readShape(next))) }))
    .sort((a, b) => a.bend - b.bend)
  const isOnlyWay = lanes.length === 1
  // A freeway has the same exit number on both sides of the junction, even if its name changes.
  const exit = findExitNumber(network, lane)
  const sameExit = exit && lanes.find(({ next }) => findExitNumber(network, next ^ 1) === exit)
  const found =
    sameExit ||
    lanes.find(({ next }) => network.sharesName(lane, next)) ||
    lanes.find(({ bend }) => bend < straightDegrees || isOnlyWay)
  if (!found) return null

  const { next, bend } = found
  const isFreeway = network.is('freeway', lane)
  // As drawn, a road that goes straight on can bend, too.
  const rivalDegrees = Math.max(straightDegrees, bend / 2)
  const hasStraightRival = lanes.some(
    other => other.bend < rivalDegrees && (!isFreeway || network.is('freeway', other.next)),
  )
  // Where a highway turns at a corner, a street that isn't known may go straight on.
  const isSafeBend = sameExit || (isOnlyWay && (isFreeway || network.is('freeway', next)))
  const isEasyToMiss =
    (bend > bendDegrees && hasStraightRival) || (bend > turnDegrees && !isSafeBend)
  return { lane: next, isEasyToMiss }
}

/**
 * Returns the number of the exit at this point of a lane, by default at its end. Returns an empty
 * text if there is none.
 */
function findExitNumber(network: RoadNetwork, lane: number, end = network.getMiles(lane)) {
  // Only freeways have exits, and looking for them takes time.
  if (!network.is('freeway', lane)) return ''
  const exit = network.readExits(lane).findLast(({ miles }) => Math.abs(miles - end) < 0.01)
  return exit?.number ?? ''
}

/**
 * Returns where the route leaves its last road for the stop. A stop right beside the road needs no
 * instruction.
 */
function describeLeaving(
  network: RoadNetwork,
  { parts, to }: Path,
  last: number,
  goal: string,
): RoadTurn[] {
  const part = parts[last]
  if (!part) return []
  const isFreeway = network.is('freeway', part.lane)
  const streets = parts.slice(last + 1)
  const miles = streets.reduce((sum, { start, end }) => sum + end - start, to.miles)
  if (!isFreeway && miles < leavingMiles) return []
  const exit = findExitNumber(network, part.lane, part.end)
  const leaving = isFreeway
    ? `Exit${exit && ` ${exit}`}`
    : `Leave ${network.readSigns(part.lane)[0].name}`
  const distance = miles > farMiles ? `, ${Math.round(miles)} miles from here` : ''
  const instruction = `${leaving} for ${goal}${distance}`
  return [{ index: last + 1, instruction, road: '', icon: 'turnIconUnknown' }]
}

/** Returns the angle between two lines in degrees. It is above 0 for a turn to the right. */
const getAngle = (before: readonly Point[], after: readonly Point[]) =>
  getTurn(getHeading(before.at(-2)!, before.at(-1)!), getHeading(after[0], after[1]))
