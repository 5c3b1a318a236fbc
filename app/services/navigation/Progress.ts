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

/** Positions that are closer or farther apart than this don't show the truck's heading. */
const [leastMilesMoved, mostMilesMoved] = [0.03, 1]
/** How many miles a single position can count for, even after a gap. */
const mostMilesCounted = 0.1
/**
 * A truck that is farther back than this is driving the wrong way. Until then, the driver may just
 * be looking for parking.
 */
const maxMilesBehind = 1
/** In the country, roads can be drawn this far from their true position. */
export const maxMilesBeside = 0.25
/** A truck farther from its route than this has left it, even if no other road is known there. */
const maxMilesAway = 0.5
/** No position is off by this much. */
const surelyAwayMiles = 3
/**
 * How much longer the streets between a stop and its road can be, and how much farther along the
 * route they can join the road.
 */
const [streetMiles, skippedMiles] = [1, 60]
/** How far a truck has to drive beside its route before it counts as having left it. */
const doubtMiles = 0.2
/** How far a truck has to drive along another road. At first, it may only seem to be on it. */
const otherRoadMiles = 0.35
/** How far back to look for junctions where the truck may have taken another road. */
const junctionMiles = 1.5
/** How close a truck is to the road that it follows, in miles and in degrees of heading. */
const [roadMiles, roadDegrees] = [0.1, 45]
/** How much farther along the route to look for the truck than it can have driven. */
const searchMiles = 0.5
/** Beside a bend, the nearest point of the route can be this much farther along. */
const leapMiles = 0.2
/**
 * If the route passes the truck twice, these favor the part that leads in the truck's direction,
 * and the one near its previous place.
 */
const [againstMiles, leapFactor] = [0.05, 0.05]

/** The point of the route that is nearest to the truck. */
interface Place extends Point {
  /** The heading of the route at this point. */
  heading: number
  segment: number
  /** From the start of the route. */
  miles: number
  milesBeside: number
}

/** Tracks how far a truck has come along its route, and notices when it leaves the route. */
export class Progress {
  place: Place
  /** The farthest place so far, in miles from the start. */
  farthest = 0
  /** The truck's heading. Null while it is unknown. */
  heading: number | null = null
  /** The truck's position after its latest move of at least `leastMilesMoved`. */
  lastMove: Point | null = null
  /** Miles from the start of the route to each segment, and to the end of the route. */
  readonly starts: readonly number[]
  /** Miles from the start of the route to each point of a segment, for segments near the truck. */
  private readonly marks: Float64Array[] = []
  private last: Point | null = null
  private isOnRoute = true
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

  /** Finds the truck on the route, up to the next stop. Returns false if it has left the route. */
  follow(position: Point, nextStop: number) {
    this.lastMove ??= position
    const moved = getMiles(this.lastMove, position)
    const hasMoved = moved >= leastMilesMoved
    if (hasMoved) {
      this.heading = moved > mostMilesMoved ? null : getHeading(this.lastMove, position)
      this.lastMove = position
    }
    const { miles } = this.place
    // Because of bends, the route is longer than a straight line.
    const driven = 2 * getMiles(this.last ?? position, position)
    const reach = searchMiles + driven
    this.last = position
    const near = this.find(position, miles - reach, Math.min(miles + reach, nextStop))
    const isBeside = !near || near.milesBeside > maxMilesBeside
    this.place = (hasMoved && isBeside && this.findAhead(position, nextStop)) || near || this.place
    const back = miles - this.place.miles
    // The truck can't have driven back this far, so it only seemed to be ahead.
    if (back > driven + leapMiles) this.farthest -= back
    this.farthest = Math.max(this.farthest, this.place.miles)
    if (hasMoved) this.isOnRoute = !this.hasLeft(position, Math.min(moved, mostMilesCounted))
    return this.isOnRoute
  }

  private hasLeft(position: Point, moved: number) {
    const { miles, milesBeside, segment } = this.place
    const current = this.segments[segment]
    // The route is empty because the truck is already at its destination, so it can't have left the
    // route.
    if (!current) return false
    if (this.farthest - miles > maxMilesBehind) return true
    // The streets to the next road aren't known. A truck that is heading there hasn't left the
    // route.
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

  /** Returns the roads that the truck may have taken instead of its route. */
  private findOthers() {
    const { segment } = this.place
    const isOnStreet = this.segments[segment].lane === null
    const end = isOnStreet ? this.starts[segment + 1] : this.farthest
    return this.starts.flatMap((start, index) => {
      if (start < this.farthest - junctionMiles || start > end + roadMiles) return []
      const lanes = findRoadsOff(this.network, this.segments[index - 1], this.segments[index])
      return lanes.map(lane => this.network.readShape(lane))
    })
  }

  /**
   * Returns the truck's place if it is back on the road farther along. The driver may know a better
   * way through the streets, or the phone had no position for a while.
   */
  private findAhead(position: Point, nextStop: number) {
    const end = Math.min(this.place.miles + skippedMiles, nextStop)
    for (let index = this.place.segment; index < this.segments.length; index++) {
      const start = this.starts[index]
      if (start >= end) break
      const { lane, points, miles } = this.segments[index]
      if (lane === null || getMiles(position, points[0]) > miles + roadMiles) continue
      const place = this.find(position, start, start + miles)
      if (place && place.milesBeside <= roadMiles && this.headsLike(place.heading)) return place
    }
    return null
  }

  private find(position: Point, from: number, to: number) {
    let best: Place | null = null
    let least = Number.POSITIVE_INFINITY
    let first = this.place.segment
    while (first > 0 && this.starts[first] > from) first--
    for (let segment = first; segment < this.segments.length; segment++) {
      if (this.starts[segment] > to) break
      if (this.starts[segment + 1] < from) continue
      const { lane, points } = this.segments[segment]
      const marks = this.getMarks(segment)
      for (let index = 1; index < points.length; index++) {
        const [before, after] = [marks[index - 1], marks[index]]
        if (after < from || before > to) continue
        const [a, b] = [points[index - 1], points[index]]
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
    const { points, miles } = this.segments[segment]
    const marks = new Float64Array(points.length)
    for (let index = 1; index < points.length; index++)
      marks[index] = marks[index - 1] + getMiles(points[index - 1], points[index])
    // The road is a little longer than its simplified line.
    const scale = marks.at(-1) ? miles / marks.at(-1)! : 0
    this.marks[segment] = marks.map(mark => this.starts[segment] + scale * mark)
    return this.marks[segment]
  }
}
