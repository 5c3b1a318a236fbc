import { getMiles, getMilesBeside, interpolate, type Point, project } from 'app/core/sphere'

/** The places that a road passes and the miles between them; tolls and bans go by stretch. */
interface Road {
  name: string
  /** The average speed of a truck. */
  mph: number
  places: readonly number[]
  miles: readonly number[]
  tolls?: readonly number[]
  noHazmat?: readonly number[]
}

export interface RoadData {
  places: readonly (readonly [name: string, state: string, latitude: number, longitude: number])[]
  roads: readonly Road[]
}

export interface Place extends Point {
  /** Empty between two places. */
  name: string
  state: string
  exits: Stretch[]
}

/** The way along a road from one place to the next, in one direction. */
export interface Stretch {
  /** Counts up from 0. */
  id: number
  /** The same for both directions. */
  section: number
  road: string
  from: Place
  to: Place
  miles: number
  mph: number
  hasToll: boolean
  isClosedToHazmat: boolean
  crossesBorder: boolean
}

interface Spot {
  stretch: Stretch
  /** Along the stretch, from 0 to 1. */
  share: number
}

/** Where a truck gets onto the roads. */
export interface Access extends Spot {
  point: Point
  /** As the crow flies. */
  miles: number
  /** Other roads that run there, too. */
  beside: readonly Spot[]
}

const canada = 'AB BC MB NB NL NS NT NU ON PE QC SK YT'.split(' ')
const mexico = ['TA']

/** So far from the next road nobody finds the way for a truck. */
const maxAccessMiles = 60
/** Nearer to a place than this, one is there. */
const placeMiles = 0.5
/** Of latitude; a little less than that. */
const milesPerDegree = 69
/** Two roads can share their way between two places, where each runs straight to its own next one. */
const besideMiles = 3

/** The main roads, as trucks use them. */
export class RoadMap {
  readonly places: readonly Place[]
  /** Each with the opposite direction after it. */
  readonly stretches: readonly Stretch[]

  constructor({ places, roads }: RoadData) {
    this.places = places.map(([name, state, latitude, longitude]) => ({
      name,
      state,
      latitude,
      longitude,
      exits: [],
    }))
    const countries = this.places.map(getCountry)
    const stretches: Stretch[] = []
    const add = (stretch: Stretch) => {
      stretches.push(stretch)
      stretch.from.exits.push(stretch)
    }
    for (const { name: road, mph, places: numbers, miles, tolls, noHazmat } of roads) {
      for (let index = 0; index < miles.length; index++) {
        const start = numbers[index]!
        const end = numbers[index + 1]!
        const there: Stretch = {
          id: stretches.length,
          section: stretches.length >> 1,
          road,
          from: this.places[start]!,
          to: this.places[end]!,
          miles: miles[index]!,
          mph,
          hasToll: tolls?.includes(index) ?? false,
          isClosedToHazmat: noHazmat?.includes(index) ?? false,
          crossesBorder: countries[start] !== countries[end],
        }
        add(there)
        add({ ...there, id: there.id + 1, from: there.to, to: there.from })
      }
    }
    this.stretches = stretches
  }

  /** The nearest point of the roads that the truck may use; null where there is none around. */
  findAccess(point: Point, isUsable: (stretch: Stretch) => boolean): Access | null {
    let nearest: Stretch | null = null
    let distance = maxAccessMiles
    for (let index = 0; index < this.stretches.length; index += 2) {
      const stretch = this.stretches[index]!
      if (isBeyond(point, stretch, distance)) continue
      const miles = getMilesBeside(point, stretch.from, stretch.to)
      if (miles < distance && isUsable(stretch)) [nearest, distance] = [stretch, miles]
    }
    if (!nearest) return null
    const share = project(point, nearest.from, nearest.to)
    const access = interpolate(nearest.from, nearest.to, share)
    const beside = this.findBeside(access, nearest).filter(({ stretch }) => isUsable(stretch))
    return snapToPlace({ point: access, miles: distance, stretch: nearest, share, beside })
  }

  private findBeside(point: Point, nearest: Stretch) {
    const spots: Spot[] = []
    for (let index = 0; index < this.stretches.length; index += 2) {
      const stretch = this.stretches[index]!
      if (stretch === nearest || isBeyond(point, stretch, besideMiles)) continue
      if (getMilesBeside(point, stretch.from, stretch.to) > besideMiles) continue
      const share = project(point, stretch.from, stretch.to)
      if (share > 0 && share < 1) spots.push({ stretch, share })
    }
    return spots
  }
}

/** Tells at a glance that a stretch lies so far north or south, as nearly all do. */
function isBeyond({ latitude }: Point, { from, to }: Stretch, miles: number) {
  const reach = miles / milesPerDegree
  const south = latitude - reach
  const north = latitude + reach
  return (
    (from.latitude < south && to.latitude < south) || (from.latitude > north && to.latitude > north)
  )
}

function snapToPlace(access: Access): Access {
  const { from, to } = access.stretch
  for (const [place, share] of [
    [from, 0],
    [to, 1],
  ] as const) {
    if (getMiles(place, access.point) <= placeMiles) return { ...access, point: place, share }
  }
  return access
}

function getCountry({ state }: Place) {
  if (canada.includes(state)) return 'CA'
  return mexico.includes(state) ? 'MX' : 'US'
}
