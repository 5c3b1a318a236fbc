import { sleep } from 'app/core/async/sleep'
import { getHeading, getMiles, type Point } from 'app/core/sphere'
import { findWays, getHours, isUsable, type RoadChoice } from './findWays'
import type { Access, RoadMap, Stretch } from './RoadMap'
import { describeRoad } from './roadSigns'

export interface RouteStop extends Point {
  name?: string | null
  city?: string | null
  state?: string | null
}

/** A straight piece of the way. */
export interface Segment {
  from: Point
  to: Point
  miles: number
  hours: number
  /** Empty between a stop and the next road. */
  road: string
}

type TurnIcon =
  | 'turnIconStartPointFlag'
  | 'turnIconStraight'
  | 'turnIconSlightLeft'
  | 'turnIconSlightRight'
  | 'turnIconTurnLeft'
  | 'turnIconTurnRight'
  | 'turnIconSharpLeft'
  | 'turnIconSharpRight'
  | 'turnIconLeftSideUTurn'
  | 'turnIconIntermediateStopFlag'
  | 'turnIconEndPointFlag'

export interface Turn extends Point {
  /** From the start of the route. */
  miles: number
  hours: number
  /** Such as "Des Moines: I-80 East toward Davenport". */
  instruction: string
  /** The road that it leads to. */
  road: string
  icon: TurnIcon
}

export interface Leg {
  miles: number
  hours: number
}

export interface Route {
  id: string
  segments: readonly Segment[]
  turns: readonly Turn[]
  /** One to each stop after the start. */
  legs: readonly Leg[]
  stops: readonly RouteStop[]
  miles: number
  hours: number
}

/** Of a stop to the next road. */
const localMph = 35

/** Some of the towns on the way stand on the signs. */
export type IsOnSigns = (name: string, state: string) => boolean

let lastId = 0

/** The ways through all stops, the quickest first; only to a single one there are others. */
export async function planRoutes(
  map: RoadMap,
  stops: readonly RouteStop[],
  choice: RoadChoice,
  isOnSigns: IsOnSigns,
): Promise<readonly Route[]> {
  const accesses: Access[] = []
  for (const stop of stops) {
    const access = map.findAccess(stop, stretch => isUsable(stretch, choice))
    if (!access) throw new Error(`no road near ${stop.latitude}, ${stop.longitude}`)
    accesses.push(access)
    // The screen goes on between two searches, as it does within the next ones.
    await sleep(0)
  }
  const legs: (readonly (readonly Stretch[])[])[] = []
  for (const [index, to] of accesses.slice(1).entries()) {
    const ways = await findWays(map, accesses[index]!, to, choice, stops.length > 2 ? 1 : undefined)
    if (ways.length === 0) throw new Error('no way leads there')
    legs.push(ways)
  }
  return legs.length === 1
    ? legs[0]!.map(way => createRoute(stops, accesses, [way], choice, isOnSigns))
    : [
        createRoute(
          stops,
          accesses,
          legs.map(ways => ways[0]!),
          choice,
          isOnSigns,
        ),
      ]
}

function createRoute(
  stops: readonly RouteStop[],
  accesses: readonly Access[],
  ways: readonly (readonly Stretch[])[],
  choice: RoadChoice,
  isOnSigns: IsOnSigns,
): Route {
  const segments: Segment[] = []
  const turns: Turn[] = []
  const legs: Leg[] = []
  let [miles, hours] = [0, 0]
  const add = (segment: Segment) => {
    if (segment.miles === 0) return
    segments.push(segment)
    miles += segment.miles
    hours += segment.hours
  }
  const turn = (point: Point, instruction: string, road: string, icon: TurnIcon) =>
    turns.push({ ...pickPoint(point), miles, hours, instruction, road, icon })

  for (const [index, way] of ways.entries()) {
    const [start, end] = [stops[index]!, stops[index + 1]!]
    const [before, beforeHours] = [miles, hours]
    add(createLocal(start, accesses[index]!.point))
    for (const [at, stretch] of way.entries()) {
      const last = way[at - 1]
      if (last?.road !== stretch.road) {
        const ahead = way.slice(at, findEnd(way, at))
        const road = describeRoad(ahead, isOnSigns)
        const place = stretch.from.name && `${stretch.from.name}: `
        const icon = last ? getTurnIcon(last, stretch) : 'turnIconStartPointFlag'
        turn(stretch.from, place + road, stretch.road, icon)
      }
      const { from, to, road } = stretch
      add({ from, to, road, miles: stretch.miles, hours: getHours(stretch, choice) })
    }
    const access = accesses[index + 1]!
    const local = createLocal(access.point, end)
    const last = way.at(-1)
    if (local.miles > 0 && last)
      turn(access.point, `${leave(last)} for ${nameStop(end)}`, '', 'turnIconTurnRight')
    add(local)
    const isLast = index === ways.length - 1
    const icon = isLast ? 'turnIconEndPointFlag' : 'turnIconIntermediateStopFlag'
    turn(end, `Arrive at ${nameStop(end)}`, '', icon)
    legs.push({ miles: miles - before, hours: hours - beforeHours })
  }
  return { id: `${++lastId}`, segments, turns, legs, stops, miles, hours }
}

function createLocal(from: Point, to: Point): Segment {
  const miles = getMiles(from, to)
  // The same town can have slightly different positions.
  return { from, to, road: '', miles: miles < 0.5 ? 0 : miles, hours: miles / localMph }
}

function findEnd(way: readonly Stretch[], start: number) {
  const length = way.slice(start).findIndex(({ road }) => road !== way[start]!.road)
  return length < 0 ? way.length : start + length
}

const leave = ({ road, to }: Stretch) => (to.name ? `${to.name}: leave ${road}` : `Leave ${road}`)

const nameStop = ({ name, city, state }: RouteStop) =>
  name || [city, state].filter(Boolean).join(', ') || 'the destination'

const pickPoint = ({ latitude, longitude }: Point) => ({ latitude, longitude })

/** Roads run straight from place to place, so only clear turns are told apart. */
function getTurnIcon(last: Stretch, next: Stretch): TurnIcon {
  const angle =
    ((getHeading(next.from, next.to) - getHeading(last.from, last.to) + 540) % 360) - 180
  const side = angle < 0 ? 'Left' : 'Right'
  const size = Math.abs(angle)
  if (size < 20) return 'turnIconStraight'
  if (size < 55) return `turnIconSlight${side}`
  if (size < 120) return `turnIconTurn${side}`
  return size < 165 ? `turnIconSharp${side}` : 'turnIconLeftSideUTurn'
}
