import { getHeading, getMiles, getTurn, type Point } from 'app/core/sphere'

export type Fix = Readonly<Point> & { readonly time: number }

/** Closer positions don't show the truck's heading, and between farther ones the road may bend. */
const [leastMiles, mostMiles] = [0.1, 1]
/** A slower truck may be on a street beside the road. No truck is faster than the second speed. */
const [roadMph, mostMph] = [45, 120]
/** From one move to the next, a road bends less than this. */
const straightDegrees = 25
/**
 * A truck that hasn't moved for this long is standing still. The first position of a new watch can
 * be older than the previous one by up to this much.
 */
const standingMs = 20_000

/** Estimates a truck's heading from its positions. */
export class Course {
  private last: Fix | null = null
  /** The headings of the last two moves. Null for a move that wasn't fast. */
  private headings: readonly (number | null)[] = []
  private wasSlow = false

  /** Only known after two fast and straight moves, because then the truck must be on a road. */
  get heading() {
    const [before = null, last = null] = this.headings
    if (before === null || last === null) return undefined
    return Math.abs(getTurn(before, last)) <= straightDegrees ? last : undefined
  }

  /** True if the truck was already driving on a road at its first position. */
  get isBegunOnRoad() {
    return this.heading !== undefined && !this.wasSlow
  }

  add(fix: Fix) {
    this.last ??= fix
    const ms = fix.time - this.last.time
    const miles = getMiles(this.last, fix)
    if (Math.abs(ms) < standingMs && (ms < 0 || miles < leastMiles)) return
    const mph = (miles / ms) * 3_600_000
    this.wasSlow ||= mph < roadMph
    const isFast = miles <= mostMiles && mph >= roadMph && mph <= mostMph
    this.headings = [this.headings[1] ?? null, isFast ? getHeading(this.last, fix) : null]
    this.last = fix
  }
}
