import type { Box, Point } from 'app/core/sphere'
import { ByteReader, decodeText } from './ByteReader'
import type { Coast } from './Coast'

/** Stretches of the same rank follow on each other, the most important first. */
export const rankNames = [
  'interstate',
  'freeway',
  'usHighway',
  'stateRoad',
  'business',
  'local',
] as const
export type Rank = (typeof rankNames)[number]

/** As many stretches have a box around them. */
export const blockSize = 64
/** Of a degree, in which places are stored. */
export const unit = 1e-4

export const compass = ['', 'North', 'East', 'South', 'West'] as const

export const roadFlags = {
  freeway: 1,
  toll: 2,
  noHazmat: 4,
  noTrucks: 8,
  canada: 16,
  ferry: 32,
  ramp: 64,
  /** Leads to a town or over a bridge; like a ramp it has no name. */
  street: 128,
  nameless: 64 | 128,
}
export type RoadFlag = keyof typeof roadFlags

/** What a sign above the road says of it. */
export interface RoadSign {
  /** Such as "I-80" or "New Jersey Turnpike". */
  name: string
  /** The compass word, which beltways don't have. */
  direction: (typeof compass)[number]
}

export interface Exit {
  /** Empty where it has none. */
  number: string
  /** From the start of the lane. */
  miles: number
}

/** Typed arrays, because as objects the network would take ten times the memory. */
export interface RoadColumns {
  latitudes: Int32Array
  longitudes: Int32Array
  /** Where the stretches of a rank end. */
  rankEnds: readonly number[]
  flags: Uint8Array
  mph: Uint8Array
  reach: Uint8Array
  /** The junction where each lane begins. */
  ends: Uint32Array
  hundredths: Uint16Array
  detailOffsets: Uint32Array
  details: Uint8Array
  boxes: Int32Array
  groups: Uint16Array
  signOffsets: Uint32Array
  signs: Uint32Array
  nameOffsets: Uint32Array
  names: Uint8Array
  states: Uint8Array
  /** Several where a stretch crosses a border. */
  stateGroups: readonly (readonly string[])[]
  exitOffsets: Uint32Array
  exits: Uint32Array
}

/**
 * The highways as junctions and the stretches between them, all told by their numbers.
 *
 * A lane is a stretch driven in one direction: `2 * stretch` or, the other way, `2 * stretch + 1`.
 */
export class RoadNetwork {
  readonly count: number

  constructor(
    readonly columns: RoadColumns,
    readonly coast: Coast,
  ) {
    this.count = columns.flags.length
  }

  /** The junction where a lane begins. */
  getStart(lane: number) {
    return this.columns.ends[lane]!
  }

  /** The junction that a lane leads to. */
  getEnd(lane: number) {
    return this.columns.ends[lane ^ 1]!
  }

  getJunction(junction: number): Point {
    const { latitudes, longitudes } = this.columns
    return { latitude: latitudes[junction]! * unit, longitude: longitudes[junction]! * unit }
  }

  /** The lanes that lead away from a junction. */
  getLanes(junction: number) {
    const { exits, exitOffsets } = this.columns
    return exits.subarray(exitOffsets[junction], exitOffsets[junction + 1])
  }

  getMiles(lane: number) {
    return this.columns.hundredths[lane >> 1]! / 100
  }

  /** What a truck averages there; for a ferry with the wait. */
  getMph(lane: number) {
    return this.columns.mph[lane >> 1]!
  }

  /** Such as "NY". Where a stretch crosses a border, that is taken to be half-way. */
  getState(stretch: number, milesAlong: number) {
    const { states, stateGroups, hundredths } = this.columns
    const group = stateGroups[states[stretch]!]!
    return milesAlong * 200 < hundredths[stretch]! ? group[0]! : group.at(-1)!
  }

  is(flagName: RoadFlag, lane: number) {
    return (this.columns.flags[lane >> 1]! & roadFlags[flagName]) !== 0
  }

  getRank(lane: number): Rank {
    const stretch = lane >> 1
    return rankNames[this.columns.rankEnds.findIndex(end => stretch < end)]!
  }

  /** Whether two lanes have the same rank and, before all others, the same name. */
  isSameRoad(lane: number, other: number) {
    return (
      this.findMainName(lane) === this.findMainName(other) &&
      this.getRank(lane) === this.getRank(other)
    )
  }

  hasSameSigns(lane: number, other: number) {
    const { groups } = this.columns
    return groups[lane >> 1] === groups[other >> 1]
  }

  /** Whether two lanes are, by one of their names, the same road. */
  sharesName(lane: number, other: number) {
    const { groups, signOffsets, signs } = this.columns
    const group = groups[lane >> 1]!
    const otherGroup = groups[other >> 1]!
    if (group === otherGroup) return true
    const end = signOffsets[group + 1]!
    const otherEnd = signOffsets[otherGroup + 1]!
    for (let index = signOffsets[group]!; index < end; index++) {
      const name = Math.floor(signs[index]! / compass.length)
      for (let at = signOffsets[otherGroup]!; at < otherEnd; at++)
        if (Math.floor(signs[at]! / compass.length) === name) return true
    }
    return false
  }

  /** All names of a road, the most important first; none for ramps and streets. */
  readSigns(lane: number): readonly RoadSign[] {
    const { groups, signOffsets, signs } = this.columns
    const group = groups[lane >> 1]!
    return Array.from(signs.subarray(signOffsets[group], signOffsets[group + 1]), sign => {
      const direction = sign % compass.length
      return {
        name: this.readName((sign - direction) / compass.length),
        direction: compass[direction && lane & 1 ? ((direction + 1) % 4) + 1 : direction]!,
      }
    })
  }

  /** The line of a lane with both its ends. */
  readShape(lane: number): Point[] {
    const { columns } = this
    const start = lane & ~1
    const reader = this.openDetails(lane)
    const first = columns.ends[start]!
    let latitude = columns.latitudes[first]!
    let longitude = columns.longitudes[first]!
    const points = [this.getJunction(first)]
    for (let bends = reader?.read() ?? 0; bends > 0; bends--) {
      latitude += reader!.readSigned()
      longitude += reader!.readSigned()
      points.push({ latitude: latitude * unit, longitude: longitude * unit })
    }
    points.push(this.getJunction(this.getEnd(start)))
    return lane & 1 ? points.reverse() : points
  }

  /** Where a freeway can be entered and left, those at its two ends included. */
  readExits(lane: number): Exit[] {
    const reader = this.openDetails(lane)
    if (!reader) return []
    for (let values = 2 * reader.read(); values > 0; values--) reader.read()
    const exits: Exit[] = []
    const end = this.columns.detailOffsets[(lane >> 1) + 1]!
    const length = this.columns.hundredths[lane >> 1]!
    for (let along = 0; reader.offset < end; ) {
      along += reader.read()
      exits.push({ number: reader.readText(), miles: (lane & 1 ? length - along : along) / 100 })
    }
    return lane & 1 ? exits.reverse() : exits
  }

  /** The stretches whose neighbourhood touches the box, down to the given rank. */
  *findIn({ south, west, north, east }: Box, lowest: Rank = 'local') {
    const { boxes, rankEnds } = this.columns
    const end = rankEnds[rankNames.indexOf(lowest)]!
    for (let stretch = 0, side = 0; stretch < end; stretch += blockSize, side += 4) {
      if (
        boxes[side]! * unit <= north &&
        boxes[side + 1]! * unit <= east &&
        boxes[side + 2]! * unit >= south &&
        boxes[side + 3]! * unit >= west
      ) {
        const blockEnd = Math.min(end, stretch + blockSize)
        for (let found = stretch; found < blockEnd; found++) yield found
      }
    }
  }

  private openDetails(lane: number) {
    const { details, detailOffsets } = this.columns
    const stretch = lane >> 1
    const start = detailOffsets[stretch]!
    return start < detailOffsets[stretch + 1]! ? new ByteReader(details, start) : null
  }

  private findMainName(lane: number) {
    const { groups, signOffsets, signs } = this.columns
    const group = groups[lane >> 1]!
    const first = signOffsets[group]!
    return first < signOffsets[group + 1]! ? Math.floor(signs[first]! / compass.length) : null
  }

  private readName(name: number) {
    const { names, nameOffsets } = this.columns
    return decodeText(names.subarray(nameOffsets[name], nameOffsets[name + 1]))
  }
}
