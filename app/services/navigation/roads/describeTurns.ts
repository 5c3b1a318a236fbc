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
/** How far from a junction to measure the direction of a road. */
const headingMiles = 0.1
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
/** A road that bends less than the first angle goes straight on. Above the second, it turns off. */
const [straightDegrees, slightDegrees] = [20, 55]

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
    const before = last < 0 ? null : parts[last]!
    const isTurned = before?.lane === (lane ^ 1)
    const sign =
      before && !isTurned ? findNewSign(network, before.lane, lane, said) : getFirst(network, lane)
    // Ramps and streets in between are part of the turn.
    const start = last + 1
    last = index
    if (!sign) continue
    const isSame = said === sign.name
    said = sign.name
    const road = network.is('ferry', lane)
      ? 'the ferry'
      : describeRoad(network, parts, index, sign, towns, goalTown)
    turns.push({
      index: start,
      road: sign.name,
      ...describeTurn(network, parts, start, index, road, isSame),
    })
  }
  return [...turns, ...describeLeaving(network, path, last, goal)]
}

const getFirst = (network: RoadNetwork, lane: number) => network.readSigns(lane)[0]!

/** Returns the road to announce between two lanes, or null if the driver just continues. */
function findNewSign(network: RoadNetwork, lane: number, next: number, said: string) {
  const isLeaving = leavesTollRoad(network, lane, next)
  if (network.hasSameSigns(lane, next) && !isLeaving) return null
  const signs = network.readSigns(next)
  const same = signs.find(({ name }) => name === said)
  if (isLeaving) return same ?? signs[0]!
  const isFerry = network.is('ferry', lane) || network.is('ferry', next)
  const joinsInterstate =
    signs[0]!.name !== said &&
    network.getRank(next) === 'interstate' &&
    network.getRank(lane) !== 'interstate'
  if (!same || isFerry || joinsInterstate) return signs[0]!
  const before = network.readSigns(lane)
  const moreImportant = before.slice(
    0,
    before.findIndex(({ name }) => name === said),
  )
  const others = network
    .getLanes(network.getEnd(lane))
    .filter(exit => exit >> 1 !== lane >> 1 && exit !== next)
  const leaves = ({ name }: RoadSign) =>
    !signs.some(sign => sign.name === name) &&
    Array.from(others).some(exit => network.readSigns(exit).some(sign => sign.name === name))
  return moreImportant.some(leaves) ? same : null
}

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
  return headings[Math.round(getHeading(points[0]!, points.at(-1)!) / 45) % headings.length]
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
  const [from] = cutLane(network, parts[first]!.lane, parts[first]!.start, parts[first]!.end)
  const here = towns.find(from!, getCountry(network, parts[first]!.lane), false)
  let miles = 0
  let junction = 0
  for (let index = first; index < parts.length; index++) {
    const { lane, start, end } = parts[index]!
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

function describeTurn(
  network: RoadNetwork,
  parts: readonly Part[],
  start: number,
  index: number,
  road: string,
  /** True if the driver stays on the road, and another road leaves it. */
  isSame: boolean,
): Pick<RoadTurn, 'instruction' | 'icon'> {
  const next = parts[index]!.lane
  const before = parts[start - 1]
  if (!before) return { instruction: `Take ${road}`, icon: 'turnIconStartPointFlag' }
  const icon = 'turnIconUnknown'
  const goOn = { instruction: `Continue on ${road}`, icon: 'turnIconStraight' } as const
  const { lane, end } = before
  const exit = findExitNumber(network, before)
  if (next === (lane ^ 1))
    return { instruction: `Turn around${exit && ` at exit ${exit}`} to ${road}`, icon }
  if (network.is('ferry', lane) || network.is('ferry', next))
    return { instruction: `Take ${road}`, icon }
  const isOnlyWay = index === start && network.getLanes(network.getEnd(lane)).length === 2
  if (isOnlyWay) return goOn
  const stay = { instruction: `Stay on ${road}`, icon } as const
  if (isSame && network.is('freeway', next) && !leavesTollRoad(network, lane, next)) return stay
  const angle = getAngle(
    cutLane(network, lane, end - headingMiles, end),
    cutLane(network, next, 0, headingMiles),
  )
  const size = Math.abs(angle)
  if (network.is('freeway', lane)) {
    if (index === start && isLeftByOthers(network, lane, next, size)) return goOn
    const continuations = findContinuations(network, lane)
    if (continuations.length === 1 && continuations[0] === next) return stay
    if (index === start && size < straightDegrees && isOnlyNamesake(network, lane, next))
      return goOn
    return { instruction: `Exit ${exit && `${exit} `}to ${road}`, icon }
  }
  if (index > start || network.is('freeway', next)) return { instruction: `Take ${road}`, icon }
  const side = angle < 0 ? 'Left' : 'Right'
  if (size < straightDegrees) return goOn
  const isSlight = size < slightDegrees
  const instruction = `${isSlight ? 'Keep' : 'Turn'} ${side.toLowerCase()} on ${road}`
  if (isSlight) return { instruction, icon: `turnIconSlight${side}` }
  return { instruction, icon: size < 120 ? `turnIconTurn${side}` : `turnIconSharp${side}` }
}

/**
 * Returns true if the route continues on its freeway, even if that changes its name. The exit is
 * for other drivers.
 */
function isLeftByOthers(network: RoadNetwork, lane: number, next: number, degrees: number) {
  if (!network.is('freeway', next)) return false
  const isToll = network.is('toll', lane) && network.is('toll', next)
  const isSameRoad = network.sharesName(lane, next)
  const others = network
    .getLanes(network.getEnd(lane))
    .filter(other => other !== (lane ^ 1) && other !== next)
  // A toll road continues where the tolls do.
  const goesOn = (other: number) =>
    network.is('freeway', other) && (!isToll || network.is('toll', other))
  if (others.some(goesOn)) return isToll && isSameRoad && degrees < straightDegrees
  // A second road that shared the freeway leaves it here, however the freeway bends.
  if (isSameRoad && others.some(other => network.sharesName(lane, other))) return true
  return degrees < slightDegrees
}

/**
 * Returns true if the next lane is the only one that shares a name with the freeway before it. For
 * example, US-77 continues as I-235 where I-44 crosses it.
 */
function isOnlyNamesake(network: RoadNetwork, lane: number, next: number) {
  if (!network.is('freeway', next) || leavesTollRoad(network, lane, next)) return false
  const namesakes = Array.from(network.getLanes(network.getEnd(lane))).filter(
    other => other !== (lane ^ 1) && network.sharesName(lane, other),
  )
  return namesakes.length === 1 && namesakes[0] === next
}

/**
 * Returns the freeways that continue the exit numbers of a lane. A toll road continues where the
 * tolls do.
 */
function findContinuations(network: RoadNetwork, lane: number) {
  const findLastExit = (lane: number) =>
    findExitNumber(network, { lane, start: 0, end: network.getMiles(lane) })
  const number = findLastExit(lane)
  const lanes = Array.from(network.getLanes(network.getEnd(lane))).filter(
    next => number && next !== (lane ^ 1) && findLastExit(next ^ 1) === number,
  )
  const tollRoads = lanes.filter(next => network.is('toll', next))
  return network.is('toll', lane) && tollRoads.length > 0 ? tollRoads : lanes
}

/** Returns true if the route leaves a toll road that continues. */
const leavesTollRoad = (network: RoadNetwork, lane: number, next: number) =>
  network.is('toll', lane) &&
  !network.is('toll', next) &&
  findContinuations(network, lane).some(other => network.is('toll', other))

/** Returns the exit number where the route leaves a freeway, or an empty text. */
function findExitNumber(network: RoadNetwork, { lane, end }: Part) {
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
  const exit = findExitNumber(network, part)
  const leaving = isFreeway
    ? `Exit${exit && ` ${exit}`}`
    : `Leave ${getFirst(network, part.lane).name}`
  const distance = miles > farMiles ? `, ${Math.round(miles)} miles from here` : ''
  const instruction = `${leaving} for ${goal}${distance}`
  return [{ index: last + 1, instruction, road: '', icon: 'turnIconUnknown' }]
}

/** Returns the angle of a turn. It is above 0 for a turn to the right. */
function getAngle(before: readonly Point[], after: readonly Point[]) {
  const [from, to] = [before, after].map(line => getHeading(line[0]!, line.at(-1)!))
  return getTurn(from!, to!)
}
