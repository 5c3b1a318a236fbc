import { formatDistance } from 'app/core/formatTravel'
import { getHeading, getMiles, getTurn, type Point } from 'app/core/sphere'
import { metersPerMile } from './describeRoute'
import { maxMilesBeside, Progress } from './Progress'
import { exitMiles, type RoadNetwork } from './roads/RoadNetwork'
import type { Route, Turn } from './roads/route'
import type { Maneuver } from './types'

/**
 * Distances in miles at which a turn is announced. Drivers hear the last announcement of an exit
 * earlier, because some ramps are longer than others.
 */
const [turnCalls, exitCalls] = [
  [10, 1, 0.25],
  [10, 1, 0.5],
]
/** A turn that is nearer than this is announced without a distance. */
const nearMiles = 0.75
/** Shorter distances would be shown as "0 ft". */
const leastMiles = 0.001
/** How far behind the truck a turn has to be before it counts as taken. */
const turnMiles = 0.1
/** From this distance, the driver can see the stop. */
const stopMiles = 0.3
/** The map doesn't show exactly where a ramp leaves its road, or how large a stop's yard is. */
const [rampMiles, yardMiles] = [0.05, 0.2]
/** A truck that hasn't moved for this long is parked, and not just waiting at a red light. */
const parkedMs = 300_000

/** If a truck's heading differs this much from a road, the truck is only crossing it. */
const crossingDegrees = 70

/** Guides a truck along its route. */
export class Guidance {
  /** True after the last stop. From then on, guidance is silent, wherever the truck drives. */
  hasArrived = false
  private readonly progress: Progress
  /** How many times each turn was announced. If the position jumps back, nothing is repeated. */
  private readonly announced = new Map<Turn, number>()
  private leg = 0
  /** The index of the first turn after the latest stop. */
  private firstTurn = 0
  private standing: { place: Point | null; since: number } = { place: null, since: 0 }

  constructor(
    readonly route: Route,
    network: RoadNetwork,
    private readonly say: (text: string) => void,
  ) {
    const [start] = route.stops
    this.progress = new Progress(route.segments, network, start!)
    // A driver who is already on the first road doesn't need to be told to take it.
    this.firstTurn = isOnFirstRoad(route) && !isArrival(route.turns[0]) ? 1 : 0
  }

  /** Announces the first turn, however far away it is. */
  begin() {
    if (!this.hasArrived && !this.announced.has(this.turn)) this.announce(true)
  }

  /** Takes the truck's next position. Returns false if the truck has left the route. */
  follow(position: Point, time: number) {
    if (this.hasArrived) return true
    const isOnRoute = this.progress.follow(position, this.legEnd)
    const { lastMove } = this.progress
    if (this.standing.place !== lastMove) {
      // After a break, the driver hears the next turns again.
      if (this.standing.place && time - this.standing.since >= parkedMs) this.forgetTurnsAhead()
      this.standing = { place: lastMove, since: time }
    }
    if (this.isAtStop(position, time - this.standing.since >= parkedMs)) this.arrive()
    else if (isOnRoute) this.announce()
    else return false
    return true
  }

  /** Where to draw the truck. Null if it isn't on the roads of its route. */
  get place(): (Point & { heading: number }) | null {
    const { latitude, longitude, heading, segment, milesBeside } = this.progress.place
    const isOnRoad = typeof this.route.segments[segment]?.lane === 'number'
    if (this.hasArrived || !isOnRoad || milesBeside > maxMilesBeside) return null
    return { latitude, longitude, heading }
  }

  /** The truck's heading. Undefined while it is unknown. */
  get heading() {
    return this.progress.heading ?? undefined
  }

  get stopsAhead() {
    return this.route.stops.slice(this.leg + 1)
  }

  get remaining() {
    const { segments, miles } = this.route
    const { place, starts } = this.progress
    const current = segments[place.segment]
    const share = current?.miles ? (place.miles - starts[place.segment]) / current.miles : 0
    const hours = segments.slice(place.segment).reduce((sum, { hours }) => sum + hours, 0)
    return {
      miles: Math.max(0, miles - place.miles),
      hours: Math.max(0, hours - share * (current?.hours ?? 0)),
    }
  }

  /** The next turn. After the last one, this is the arrival. */
  get turn() {
    const { turns } = this.route
    const isAhead = ({ miles }: Turn) => miles >= this.progress.place.miles - turnMiles
    return turns.slice(this.firstTurn).find(isAhead) ?? turns.at(-1)!
  }

  get maneuver(): Maneuver {
    const { turn, milesToTurn } = this
    // An arrival without a distance ends the navigation.
    const isThere = isArrival(turn) ? this.hasArrived : milesToTurn < leastMiles
    return {
      guidanceInstruction: turn.instruction,
      distanceToNextTurn: isThere ? '' : formatDistance(milesToTurn * metersPerMile),
      streetNameForNextTurn: turn.road,
      exitRoadName: '',
      turnIconForNextTurn: turn.icon,
    }
  }

  private get legEnd() {
    return this.route.legs.slice(0, this.leg + 1).reduce((sum, { miles }) => sum + miles, 0)
  }

  private get milesToTurn() {
    return Math.max(0, getStart(this.turn) - this.progress.place.miles)
  }

  private forgetTurnsAhead() {
    for (const turn of this.announced.keys())
      if (getStart(turn) > this.progress.place.miles) this.announced.delete(turn)
  }

  /** Announces the next turn if an announcement is due. */
  private announce(isAnyDue = false) {
    const { turn, milesToTurn } = this
    if (isArrival(turn)) return
    const countDue = (distance: number) => getCalls(turn).filter(miles => distance <= miles).length
    if (!isAnyDue && countDue(milesToTurn) <= (this.announced.get(turn) ?? 0)) return
    const distance = milesToTurn < nearMiles ? 0 : Math.round(milesToTurn)
    this.announced.set(turn, countDue(distance))
    const unit = distance === 1 ? 'mile' : 'miles'
    this.say(distance > 0 ? `In ${distance} ${unit}, ${turn.instruction}` : this.makeLastCall(turn))
  }

  /**
   * Returns the last announcement of a turn, and counts it as made. It includes a turn that follows
   * right after this one, because that turn's own announcement would come too late.
   */
  private makeLastCall(turn: Turn): string {
    this.announced.set(turn, getCalls(turn).length)
    const { turns } = this.route
    const next = turns[turns.indexOf(turn) + 1]
    const isSoon = !isArrival(next) && getStart(next) - turn.miles <= getCalls(next).at(-1)!
    return isSoon ? `${turn.instruction}, then ${this.makeLastCall(next)}` : turn.instruction
  }

  /**
   * Returns true if the truck has reached the next stop. Being near isn't enough, because the route
   * can pass the stop long before it turns off for it.
   */
  private isAtStop(position: Point, isParked: boolean) {
    const { segments, stops } = this.route
    const [previous, stop] = [stops[this.leg], stops[this.leg + 1]]
    const miles = getMiles(position, stop)
    const isNear = miles <= stopMiles
    if (!isNear && !isParked) return false
    const { farthest, starts } = this.progress
    const last = segments.findLastIndex((_, index) => starts[index] < this.legEnd - rampMiles / 2)
    const street = segments[last]?.lane === null ? segments[last] : null
    const [roadEnd, exit] = street ? [starts[last], street.points[0]] : [this.legEnd, stop]
    const isBeyondRoads = farthest >= roadEnd - (street ? rampMiles : stopMiles)
    if (isNear && isBeyondRoads) return true
    if (!isParked || this.place) return false
    // The driver may have taken other streets than the route. A truck that is nearer to its previous
    // stop is still parked there.
    if (isNear) return miles < getMiles(position, previous)
    return isBeyondRoads && getMiles(position, exit) > yardMiles
  }

  private arrive() {
    const { turns, legs } = this.route
    const arrival = turns.findIndex((turn, index) => index >= this.firstTurn && isArrival(turn))
    this.leg++
    this.firstTurn = arrival + 1
    this.hasArrived = this.leg === legs.length
    const next = turns.slice(this.firstTurn, this.firstTurn + 1).filter(turn => !isArrival(turn))
    // Announce the next turn together with the arrival. On its own, it would interrupt the arrival.
    this.say([turns[arrival].instruction, ...next.map(turn => this.makeLastCall(turn))].join('. '))
  }
}

function isOnFirstRoad({ stops, segments }: Route) {
  const heading = stops[0]?.heading
  const { lane = null, points = [] } = segments[0] ?? {}
  if (heading === undefined || lane === null) return false
  return Math.abs(getTurn(heading, getHeading(points[0], points[1]))) < crossingDegrees
}

/** Returns where the driver has to start turning, in miles from the start of the route. */
const getStart = ({ miles, isOnFreeway }: Turn) => (isOnFreeway ? miles - exitMiles : miles)

const getCalls = ({ isOnFreeway }: Turn) => (isOnFreeway ? exitCalls : turnCalls)

const isArrival = ({ icon }: Turn) =>
  icon === 'turnIconIntermediateStopFlag' || icon === 'turnIconEndPointFlag'
