import { formatDistance } from 'app/core/formatTravel'
import { getHeading, getMiles, getTurn, type Point } from 'app/core/sphere'
import { metersPerMile } from './describeRoute'
import { maxMilesBeside, Progress } from './Progress'
import type { RoadNetwork } from './roads/RoadNetwork'
import type { Route, Turn } from './roads/route'
import type { Maneuver } from './types'

/** A turn is told when it comes as near as this, in miles; at last without a distance. */
const announcements = [10, 1, 0.25]
/** A turn that is nearer is told as the next thing to do. */
const nearMiles = 0.75
/** A turn is behind the truck only when it is surely taken. */
const turnMiles = 0.1
/** Who is so near to a stop sees it. */
const stopMiles = 0.3
/** Nobody knows where exactly a ramp leaves its road, or how far a place reaches. */
const [rampMiles, yardMiles] = [0.05, 0.2]
/** A truck that stands so long beyond its last road has found the place by itself. */
const standingMs = 60_000

/** A truck that heads so much elsewhere only crosses the road. */
const crossingDegrees = 70

/** Leads a truck along its route. */
export class Guidance {
  /** At the last stop nothing is left to say, wherever the truck drives then. */
  hasArrived = false
  private readonly progress: Progress
  /** How many announcements of each turn were made; a jump back repeats none. */
  private readonly told = new Map<Turn, number>()
  private leg = 0
  /** The first turn after the last stop. */
  private firstTurn = 0
  private standing: { place: Point | null; since: number } = { place: null, since: 0 }

  constructor(
    readonly route: Route,
    network: RoadNetwork,
    private readonly say: (text: string) => void,
  ) {
    const [start] = route.stops
    this.progress = new Progress(route.segments, network, start!)
    // Who drives there already needn't be told to take the first road.
    this.firstTurn = isOnFirstRoad(route) && !isArrival(route.turns[0]!) ? 1 : 0
  }

  /** Says what to do first, however far that is. */
  begin() {
    if (!this.hasArrived && !this.told.has(this.turn)) this.announce(true)
  }

  /** False when the truck has left the route. */
  follow(position: Point, time: number) {
    if (this.hasArrived) return true
    const isOnRoute = this.progress.follow(position, this.legEnd)
    const { lastMove } = this.progress
    if (this.standing.place !== lastMove) this.standing = { place: lastMove, since: time }
    if (this.isAtStop(position, time - this.standing.since >= standingMs)) this.arrive()
    else if (isOnRoute) this.announce()
    else return false
    return true
  }

  /** Where the truck is drawn; null when it isn't on the roads of its route. */
  get place(): (Point & { heading: number }) | null {
    const { latitude, longitude, heading, segment, milesBeside } = this.progress.place
    const isOnRoad = typeof this.route.segments[segment]?.lane === 'number'
    if (this.hasArrived || !isOnRoad || milesBeside > maxMilesBeside) return null
    return { latitude, longitude, heading }
  }

  /** Of the truck; undefined while nobody knows. */
  get heading() {
    return this.progress.heading ?? undefined
  }

  /** The stops that are still ahead. */
  get stopsAhead() {
    return this.route.stops.slice(this.leg + 1)
  }

  get remaining() {
    const { segments, miles } = this.route
    const { place, starts } = this.progress
    const current = segments[place.segment]
    const share = current?.miles ? (place.miles - starts[place.segment]!) / current.miles : 0
    const hours = segments.slice(place.segment).reduce((sum, { hours }) => sum + hours, 0)
    return {
      miles: Math.max(0, miles - place.miles),
      hours: Math.max(0, hours - share * (current?.hours ?? 0)),
    }
  }

  /** The next one; at last the arrival. */
  get turn() {
    const { turns } = this.route
    const isAhead = ({ miles }: Turn) => miles >= this.progress.place.miles - turnMiles
    return turns.slice(this.firstTurn).find(isAhead) ?? turns.at(-1)!
  }

  get maneuver(): Maneuver {
    const { turn } = this
    // One doesn't drive to the turn that begins the route.
    const isThere = this.hasArrived || turn.miles === 0
    return {
      guidanceInstruction: turn.instruction,
      distanceToNextTurn: isThere ? '' : formatDistance(this.milesToTurn * metersPerMile),
      streetNameForNextTurn: turn.road,
      exitRoadName: '',
      turnIconForNextTurn: turn.icon,
    }
  }

  private get legEnd() {
    return this.route.legs.slice(0, this.leg + 1).reduce((sum, { miles }) => sum + miles, 0)
  }

  private get milesToTurn() {
    return Math.max(0, this.turn.miles - this.progress.place.miles)
  }

  /** Says what is due of the turn ahead. */
  private announce(isAnyDue = false) {
    const { turn, milesToTurn } = this
    if (isArrival(turn)) return
    const countDue = (distance: number) => announcements.filter(miles => distance <= miles).length
    if (!isAnyDue && countDue(milesToTurn) <= (this.told.get(turn) ?? 0)) return
    const distance = milesToTurn < nearMiles ? 0 : Math.round(milesToTurn)
    this.told.set(turn, countDue(distance))
    const unit = distance === 1 ? 'mile' : 'miles'
    this.say(distance > 0 ? `In ${distance} ${unit}, ${turn.instruction}` : turn.instruction)
  }

  /** A road can pass the stop long before it is left for it. */
  private isAtStop(position: Point, isStanding: boolean) {
    const { segments, stops } = this.route
    const stop = stops[this.leg + 1]!
    const isNear = getMiles(position, stop) <= stopMiles
    if (!isNear && !isStanding) return false
    const { farthest, starts } = this.progress
    const last = segments.findLastIndex((_, index) => starts[index]! < this.legEnd - rampMiles / 2)
    const street = segments[last]?.lane === null ? segments[last] : null
    const [roadEnd, exit] = street ? [starts[last]!, street.points[0]!] : [this.legEnd, stop]
    if (farthest < roadEnd - (street ? rampMiles : stopMiles)) return false
    return isNear || (!this.place && getMiles(position, exit) > yardMiles)
  }

  private arrive() {
    const { turns, legs } = this.route
    const arrival = turns.findIndex((turn, index) => index >= this.firstTurn && isArrival(turn))
    this.leg++
    this.firstTurn = arrival + 1
    this.hasArrived = this.leg === legs.length
    const next = turns.slice(this.firstTurn, this.firstTurn + 1).filter(turn => !isArrival(turn))
    // Said on its own, it would cut off the arrival.
    for (const turn of next) this.told.set(turn, announcements.length)
    this.say([turns[arrival]!, ...next].map(({ instruction }) => instruction).join('. '))
  }
}

function isOnFirstRoad({ stops, segments }: Route) {
  const heading = stops[0]?.heading
  const { lane = null, points = [] } = segments[0] ?? {}
  if (heading === undefined || lane === null) return false
  return Math.abs(getTurn(heading, getHeading(points[0]!, points[1]!))) < crossingDegrees
}

const isArrival = ({ icon }: Turn) =>
  icon === 'turnIconIntermediateStopFlag' || icon === 'turnIconEndPointFlag'
