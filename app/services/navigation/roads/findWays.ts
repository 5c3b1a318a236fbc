import { sleep } from 'app/core/async/sleep'
import { Heap } from './Heap'
import type { Access, Place, RoadMap, Stretch } from './RoadMap'

/** What the truck may do, and what its driver would rather not. */
export interface RoadChoice {
  /** How many times longer a stretch with a toll may seem. */
  tollFactor: number
  hasHazmat: boolean
  bordersOpen: boolean
  /** Infinite without a governor. */
  maxMph: number
}

/** Every change of road weighs so much, else the way would zigzag between parallel ones. */
const changeHours = 2 / 60
/** A closed border is crossed where no other way leads there. */
const borderHours = 24

/** Another way avoids the roads of those found before. */
const reuseFactor = 1.4
/** Nobody wants to take so much longer. */
const maxDetour = 1.35
/** With more in common it is the same way. */
const maxShared = 0.8

/** The screen shall go on meanwhile. */
const sliceMs = 8

export const getHours = ({ miles, mph }: Stretch, { maxMph }: RoadChoice) =>
  miles / Math.min(mph, maxMph)

export const isUsable = ({ isClosedToHazmat }: Stretch, { hasHazmat }: RoadChoice) =>
  !(hasHazmat && isClosedToHazmat)

/** The quickest way, then others that differ from it; none when the roads don't meet. */
export async function findWays(
  map: RoadMap,
  from: Access,
  to: Access,
  choice: RoadChoice,
  maxWays = 3,
) {
  const ways: (readonly Stretch[])[] = []
  const used = new Set<number>()
  for (let attempt = 0; attempt < maxWays; attempt++) {
    const way = await findWay(map, from, to, choice, used)
    if (!way) break
    if (ways.every(other => isOther(way, other, choice))) ways.push(way)
    // Both ends are at the same place.
    if (way.length === 0) break
    for (const stretch of way) used.add(stretch.section)
  }
  return ways
}

function isOther(way: readonly Stretch[], quickest: readonly Stretch[], choice: RoadChoice) {
  const known = new Set(quickest.map(({ section }) => section))
  const shared = way.filter(stretch => known.has(stretch.section))
  return (
    sumMiles(shared) <= maxShared * sumMiles(way) &&
    sumHours(way, choice) <= maxDetour * sumHours(quickest, choice)
  )
}

/** The quickest way, which avoids `used` stretches if that costs little; null without any. */
async function findWay(
  map: RoadMap,
  from: Access,
  to: Access,
  choice: RoadChoice,
  used: ReadonlySet<number> = new Set(),
): Promise<readonly Stretch[] | null> {
  const { start, end, getExits, count } = attach(map, from, to)
  if (start === end) return []
  const weights = new Float64Array(count).fill(Number.POSITIVE_INFINITY)
  const previous: (Stretch | null)[] = []
  const open = new Heap<{ stretch: Stretch; weight: number }>()
  const reach = (stretch: Stretch, last: Stretch | null, before: number) => {
    if (!isUsable(stretch, choice)) return
    let weight = getHours(stretch, choice)
    if (stretch.hasToll) weight *= choice.tollFactor
    if (used.has(stretch.section)) weight *= reuseFactor
    if (stretch.crossesBorder && !choice.bordersOpen) weight += borderHours
    if (last && last.road !== stretch.road) weight += changeHours
    weight += before
    if (weight >= weights[stretch.id]!) return
    weights[stretch.id] = weight
    previous[stretch.id] = last
    open.push(weight, { stretch, weight })
  }

  for (const stretch of getExits(start)) reach(stretch, null, 0)
  let sliceEnd = performance.now() + sliceMs
  for (let next = open.pop(); next; next = open.pop()) {
    const { stretch, weight } = next
    if (weight > weights[stretch.id]!) continue
    if (stretch.to === end) return unwind(stretch, previous)
    for (const exit of getExits(stretch.to)) reach(exit, stretch, weight)
    if (performance.now() > sliceEnd) {
      await sleep(0)
      sliceEnd = performance.now() + sliceMs
    }
  }
  return null
}

/** Start and end may lie between two places; then they become places of this search. */
function attach(map: RoadMap, from: Access, to: Access) {
  const extraExits = new Map<Place, Stretch[]>()
  let count = map.stretches.length
  const addPart = (whole: Stretch, start: Place, end: Place, share: number) => {
    const exits = extraExits.get(start) ?? []
    exits.push({ ...whole, id: count++, from: start, to: end, miles: whole.miles * share })
    extraExits.set(start, exits)
  }
  const getPlace = ({ stretch, share, point }: Access): Place => {
    if (share === 0) return stretch.from
    if (share === 1) return stretch.to
    return { name: '', state: '', ...point, exits: [] }
  }
  const [start, end] = [getPlace(from), getPlace(to)]
  const getSpots = (access: Access, { exits }: Place) =>
    exits.length === 0 ? [access, ...access.beside] : access.beside
  const [starts, ends] = [getSpots(from, start), getSpots(to, end)]
  for (const { stretch, share } of starts) {
    addPart(stretch, start, stretch.to, 1 - share)
    addPart(stretch, start, stretch.from, share)
  }
  for (const { stretch, share } of ends) {
    addPart(stretch, stretch.from, end, share)
    addPart(stretch, stretch.to, end, 1 - share)
    const before = starts.find(spot => spot.stretch === stretch)
    if (before) addPart(stretch, start, end, Math.abs(before.share - share))
  }
  const getExits = (place: Place) => {
    const extra = extraExits.get(place)
    return extra ? [...place.exits, ...extra] : place.exits
  }
  return { start, end, getExits, count }
}

function unwind(last: Stretch, previous: readonly (Stretch | null)[]) {
  const way: Stretch[] = []
  for (let stretch: Stretch | null = last; stretch; stretch = previous[stretch.id] ?? null)
    way.unshift(stretch)
  return way
}

const sumMiles = (way: readonly Stretch[]) => way.reduce((sum, { miles }) => sum + miles, 0)

const sumHours = (way: readonly Stretch[], choice: RoadChoice) =>
  way.reduce((sum, stretch) => sum + getHours(stretch, choice), 0)
