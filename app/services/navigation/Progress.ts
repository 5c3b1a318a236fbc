import {
  getHeading,
  getMiles,
  getMilesBeside,
  getTurn,
  interpolate,
  type Point,
  project,
} from 'app/core/sphere'
import { findRoadsOff } from './roads/findRoadsOff'
import type { RoadNetwork } from './roads/RoadNetwork'
import type { Segment } from './roads/route'

/** Two positions that are nearer or farther apart don't tell where the truck heads. */
const [leastMilesMoved, mostMilesMoved] = [0.03, 1]
/** After a gap, one position says no more of where the truck is than after so many miles. */
const mostMilesCounted = 0.1
/** Who falls farther behind drives the wrong way; before, a driver may look for a place to park. */
const maxMilesBehind = 1
/** In the country, roads are drawn up to so far beside the true ones. */
export const maxMilesBeside = 0.25
/** Who is farther beside the way isn't on it, even where no other road is known. */
const maxMilesAway = 0.5
/** No position is so wrong. */
const surelyAwayMiles = 3
/** The streets between a stop and its road may lead around so much, and to the road so much farther on. */
const [streetMiles, skippedMiles] = [1, 60]
/** So long a truck must be beside its way before it has left it. */
const doubtMiles = 0.2
/** On another road it must be for longer, or it only seems to have come there. */
const otherRoadMiles = 0.35
/** Other roads are looked for at the junctions that the truck has passed so lately. */
const junctionMiles = 1.5
/** A truck is so near to the road that it follows, and heads so much like it, in degrees. */
const [roadMiles, roadDegrees] = [0.1, 45]
/** The truck is looked for so much farther along its way than it can have come. */
const searchMiles = 0.5
/** Beside a bend, the nearest point of the way can be so much farther on. */
const leapMiles = 0.2
/** Where the way comes by twice, the truck is rather where that leads as it drives, and near its last place. */
const [againstMiles, leapFactor] = [0.05, 0.05]

/** The point of the way that is nearest to the truck. */
interface Place extends Point {
  /** Of the way. */
  heading: number
  segment: number
  /** From the start of the way. */
  miles: number
  milesBeside: number
}

/** How far a truck has come on its way, and whether it has left it. */
export class Progress {
  place: Place
  /** Of all places, in miles from the start. */
  farthest = 0
  /** Of the truck; null while nobody knows. */
  heading: number | null = null
  /** Where the truck was when it had last moved. */
  lastMove: Point | null = null
  /** From the start of the way to that of each segment and, at last, to its end. */
  readonly starts: readonly number[]
  /** The same to the points of the segments, where the truck has come near. */
  private readonly marks: Float64Array[] = []
  private last: Point | null = null
  private isOnWay = true
  private milesBeside = 0
  private milesAway = 0
  private milesOnOther = 0
  private others: readonly (readonly Point[])[] | null = null

  constructor(
    private readonly segments: readonly Segment[],
    private readonly network: RoadNetwork,
    start: Point,
  ) {
    const starts = [0]
    for (const { miles } of segments) starts.push(starts.at(-1)! + miles)
    this.starts = starts
    this.place = { ...start, heading: 0, segment: 0, miles: 0, milesBeside: 0 }
  }

  /** Looks for the truck no farther than to the next stop. Gives false when it has left its way. */
  follow(position: Point, nextStop: number) {
    this.lastMove ??= position
    const moved = getMiles(this.lastMove, position)
    const hasMoved = moved >= leastMilesMoved
    if (hasMoved) {
      this.heading = moved > mostMilesMoved ? null : getHeading(this.lastMove, position)
      this.lastMove = position
    }
    const { miles } = this.place
    // Bends make the way longer.
    const driven = 2 * getMiles(this.last ?? position, position)
    const reach = searchMiles + driven
    this.last = position
    const near = this.find(position, miles - reach, Math.min(miles + reach, nextStop))
    const isBeside = !near || near.milesBeside > maxMilesBeside
    this.place = (hasMoved && isBeside && this.findAhead(position, nextStop)) || near || this.place
    const back = miles - this.place.miles
    // Whoever only seemed to be ahead hasn't driven back from there.
    if (back > driven + leapMiles) this.farthest -= back
    this.farthest = Math.max(this.farthest, this.place.miles)
    if (hasMoved) this.isOnWay = !this.hasLeft(position, Math.min(moved, mostMilesCounted))
    return this.isOnWay
  }

  private hasLeft(position: Point, moved: number) {
    const { miles, milesBeside, segment } = this.place
    const current = this.segments[segment]
    // Where the truck is there already, nothing leads away.
    if (!current) return false
    if (this.farthest - miles > maxMilesBehind) return true
    // Streets lead there somehow.
    const streetEnd = current.lane === null && this.heading !== null && current.points.at(-1)
    if (streetEnd && this.headsLike(getHeading(position, streetEnd), 90)) return false
    if (milesBeside <= roadMiles) this.others = null
    else this.others ??= this.findOthers()
    const isOnOther = this.others?.some(line => this.isOn(line, position)) ?? false
    const room = current.lane === null ? current.miles + streetMiles : maxMilesAway
    const count = (isTrue: boolean, before: number) => (isTrue ? before + moved : 0)
    this.milesOnOther = count(isOnOther, this.milesOnOther)
    this.milesBeside = count(isOnOther && milesBeside > maxMilesBeside, this.milesBeside)
    this.milesAway = count(milesBeside > room, this.milesAway)
    return (
      milesBeside > room + surelyAwayMiles ||
      this.milesAway >= doubtMiles ||
      (this.milesBeside >= doubtMiles && this.milesOnOther >= otherRoadMiles)
    )
  }

  private isOn(line: readonly Point[], position: Point) {
    return line.some((to, index) => {
      const from = line[index - 1]
      return (
        from !== undefined &&
        getMilesBeside(position, from, to) <= roadMiles &&
        this.headsLike(getHeading(from, to))
      )
    })
  }

  private headsLike(heading: number, degrees = roadDegrees) {
    return this.heading === null || Math.abs(getTurn(this.heading, heading)) <= degrees
  }

  /** The roads that the truck may have taken instead of its way. */
  private findOthers() {
    const { segment } = this.place
    const isOnStreet = this.segments[segment]!.lane === null
    const end = isOnStreet ? this.starts[segment + 1]! : this.farthest
    return this.starts.flatMap((start, index) => {
      if (start < this.farthest - junctionMiles || start > end + roadMiles) return []
      const lanes = findRoadsOff(this.network, this.segments[index - 1], this.segments[index])
      return lanes.map(lane => this.network.readShape(lane))
    })
  }

  /** Who knew a better way through the streets, or had no position for long, may be back on the road. */
  private findAhead(position: Point, nextStop: number) {
    const end = Math.min(this.place.miles + skippedMiles, nextStop)
    for (let index = this.place.segment; index < this.segments.length; index++) {
      const start = this.starts[index]!
      if (start >= end) break
      const { lane, points, miles } = this.segments[index]!
      if (lane === null || getMiles(position, points[0]!) > miles + roadMiles) continue
      const place = this.find(position, start, start + miles)
      if (place && place.milesBeside <= roadMiles && this.headsLike(place.heading)) return place
    }
    return null
  }

  private find(position: Point, from: number, to: number) {
    let best: Place | null = null
    let least = Number.POSITIVE_INFINITY
    let first = this.place.segment
    while (first > 0 && this.starts[first]! > from) first--
    for (let segment = first; segment < this.segments.length; segment++) {
      if (this.starts[segment]! > to) break
      if (this.starts[segment + 1]! < from) continue
      const { lane, points } = this.segments[segment]!
      const marks = this.getMarks(segment)
      for (let index = 1; index < points.length; index++) {
        const [before, after] = [marks[index - 1]!, marks[index]!]
        if (after < from || before > to) continue
        const [a, b] = [points[index - 1]!, points[index]!]
        const milesBeside = getMilesBeside(position, a, b)
        if (milesBeside >= least) continue
        const share = project(position, a, b)
        const miles = before + share * (after - before)
        const heading = getHeading(a, b)
        const isAgainst = lane !== null && !this.headsLike(heading, 90)
        const leap = Math.abs(miles - this.place.miles)
        const weight = milesBeside + (isAgainst ? againstMiles : 0) + leapFactor * leap
        if (weight >= least) continue
        least = weight
        best = { ...interpolate(a, b, share), heading, segment, miles, milesBeside }
      }
    }
    return best
  }

  private getMarks(segment: number) {
    const known = this.marks[segment]
    if (known) return known
    const { points, miles } = this.segments[segment]!
    const marks = new Float64Array(points.length)
    for (let index = 1; index < points.length; index++)
      marks[index] = marks[index - 1]! + getMiles(points[index - 1]!, points[index]!)
    // The road is a little longer than its simplified line.
    const scale = marks.at(-1) ? miles / marks.at(-1)! : 0
    this.marks[segment] = marks.map(mark => this.starts[segment]! + scale * mark)
    return this.marks[segment]!
  }
}
