import { getHeading, getMiles, getTurn, type Point } from 'app/core/sphere'

export type Fix = Readonly<Point> & { readonly time: number }

/** Nearer positions don't tell where the truck heads, and between farther ones its road may bend. */
const [leastMiles, mostMiles] = [0.1, 1]
/** Who drives slower may be on a street beside the road, and no truck is faster. */
const [roadMph, mostMph] = [45, 120]
/** A road bends less from one move to the next. */
const straightDegrees = 25
/** Who hasn't moved for so long stands. A new watch may begin with a position that is so much older. */
const standingMs = 20_000

/** How a truck moves, as far as its positions tell. */
export class Course {
  private last: Fix | null = null
  /** Of the last two moves; null for one that wasn't fast. */
  private headings: readonly (number | null)[] = []
  private wasSlow = false

  /** Known once the truck has moved on fast and straight twice, so that it must be on a road. */
  get heading() {
    const [before = null, last = null] = this.headings
    if (before === null || last === null) return undefined
    return Math.abs(getTurn(before, last)) <= straightDegrees ? last : undefined
  }

  /** Whether the truck was on a road already when its first position came. */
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
