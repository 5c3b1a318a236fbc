import { formatDistance } from 'app/core/formatTravel'
import {
  getHeading,
  getMiles,
  getMilesBeside,
  interpolate,
  type Point,
  project,
} from 'app/core/sphere'
import { metersPerMile } from './describeRoute'
import type { Route, Segment, Turn } from './roads/route'
import type { Maneuver } from './types'

/** Roads run straight between towns, so the real one can be that far beside them. */
const maxMilesBeside = 10
/** The truck is looked for along this much of its route first, in case that comes by twice. */
const [milesBack, milesAhead] = [10, 60]

/** A turn is told when it comes as near as this, in miles. */
const announcements = [10, 1]
/** A turn is behind the truck only when it is surely taken. */
const turnMiles = 0.2

interface Mark extends Omit<Segment, 'lane' | 'points'> {
  from: Point
  to: Point
  /** From the start of the route to the segment. */
  milesBefore: number
  hoursBefore: number
}

/** Leads a truck along its route. */
export class Guidance {
  private readonly marks: readonly Mark[]
  private miles = 0
  private mark: Mark | undefined
  /** How many announcements of each turn were made; a jump back repeats none. */
  private readonly told = new Map<Turn, number>()

  constructor(
    readonly route: Route,
    private readonly say: (text: string) => void,
  ) {
    let [milesBefore, hoursBefore] = [0, 0]
    this.marks = route.segments.flatMap(split).map(segment => {
      const mark = { ...segment, milesBefore, hoursBefore }
      milesBefore += segment.miles
      hoursBefore += segment.hours
      return mark
    })
    this.mark = this.marks[0]
  }

  /** False when the truck has left the route. */
  follow(position: Point) {
    const near = this.marks.filter(
      ({ milesBefore, miles }) =>
        milesBefore + miles >= this.miles - milesBack && milesBefore <= this.miles + milesAhead,
    )
    const found = findOnRoute(near, position) ?? findOnRoute(this.marks, position)
    if (!found) return this.marks.length === 0
    this.mark = found.mark
    this.miles = found.mark.milesBefore + found.share * found.mark.miles
    this.announce()
    return true
  }

  /** Where the truck is drawn. */
  get place(): (Point & { heading: number }) | null {
    const { mark } = this
    if (!mark) return null
    const { from, to } = mark
    return { ...interpolate(from, to, this.share), heading: getHeading(from, to) }
  }

  /** The stops that are still ahead. */
  get stopsAhead() {
    let end = 0
    return this.route.stops.slice(1).filter((_, index) => {
      end += this.route.legs[index]!.miles
      return end > this.miles || index === this.route.legs.length - 1
    })
  }

  get remaining() {
    const { route, mark } = this
    const hours = mark ? mark.hoursBefore + this.share * mark.hours : route.hours
    return { miles: Math.max(0, route.miles - this.miles), hours: Math.max(0, route.hours - hours) }
  }

  /** The next one; at last the arrival. */
  get turn() {
    const { turns } = this.route
    return turns.find(({ miles }) => miles >= this.miles - turnMiles) ?? turns.at(-1)!
  }

  get maneuver(): Maneuver {
    const { turn } = this
    return {
      guidanceInstruction: turn.instruction,
      // One doesn't drive to the turn that begins the route.
      distanceToNextTurn: turn.miles > 0 ? formatDistance(this.milesToTurn * metersPerMile) : '',
      streetNameForNextTurn: turn.road,
      exitRoadName: '',
      turnIconForNextTurn: turn.icon,
    }
  }

  private get share() {
    return this.mark?.miles ? (this.miles - this.mark.milesBefore) / this.mark.miles : 0
  }

  private get milesToTurn() {
    return Math.max(0, this.turn.miles - this.miles)
  }

  /** Says what is due of the turn ahead. */
  announce() {
    const { turn, milesToTurn } = this
    const due = announcements.filter(miles => milesToTurn <= miles).length
    if (due <= (this.told.get(turn) ?? 0)) return
    const distance = Math.round(milesToTurn)
    this.told.set(turn, distance > 1 ? due : announcements.length)
    this.say(distance > 1 ? `In ${distance} miles, ${turn.instruction}` : turn.instruction)
  }
}

/** Into straight pieces. */
function split({ points, miles, hours }: Segment) {
  const lengths = points.slice(1).map((to, index) => getMiles(points[index]!, to))
  const total = lengths.reduce((sum, length) => sum + length, 0)
  return lengths.map((length, index) => ({
    from: points[index]!,
    to: points[index + 1]!,
    miles: total && (miles * length) / total,
    hours: total && (hours * length) / total,
  }))
}

function findOnRoute(marks: readonly Mark[], position: Point) {
  let best: Mark | null = null
  let distance = maxMilesBeside
  for (const mark of marks) {
    const miles = getMilesBeside(position, mark.from, mark.to)
    if (miles < distance) [best, distance] = [mark, miles]
  }
  return best && { mark: best, share: project(position, best.from, best.to) }
}
