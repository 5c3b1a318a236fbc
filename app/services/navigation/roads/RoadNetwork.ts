import type { Box, Point } from 'app/core/sphere'
import { ByteReader, decodeText } from './ByteReader'
import type { Coast } from './Coast'

/** The ranks of roads, most important first. The network's stretches are sorted by them. */
export const rankNames = [
  'interstate',
  'freeway',
  'usHighway',
  'stateRoad',
  'business',
  'local',
] as const
export type Rank = (typeof rankNames)[number]

/** How many stretches share a bounding box. */
export const blockSize = 64
/** The unit of stored coordinates, in degrees. */
export const unit = 1e-4

/** Most ramps leave a freeway this far before the point where the map has the exit. */
export const exitMiles = 0.3

export const compass = ['', 'North', 'East', 'South', 'West'] as const

export const roadFlags = {
  freeway: 1,
  toll: 2,
  noHazmat: 4,
  noTrucks: 8,
  canada: 16,
  ferry: 32,
  ramp: 64,
  /** Leads to a town or over a bridge. Like a ramp, it has no name. */
  street: 128,
  nameless: 64 | 128,
}
export type RoadFlag = keyof typeof roadFlags

/** What the signs above a road say about it. */
export interface RoadSign {
  /** For example, "I-80" or "New Jersey Turnpike". */
  name: string
  /** The compass direction on the signs. Empty for beltways, which have none. */
  direction: (typeof compass)[number]
}

export interface Exit {
  /** Empty if the exit has none. */
  number: string
  /** From the start of the lane. */
  miles: number
}

/** The network as typed arrays, because objects would take ten times the memory. */
export interface RoadColumns {
  latitudes: Int32Array
  longitudes: Int32Array
  /** The end of each rank's stretches. */
  rankEnds: readonly number[]
  flags: Uint8Array
  mph: Uint8Array
  reach: Uint8Array
  /** The junction where each lane starts. */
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
  /** The states of a stretch. There are several if it crosses a border. */
  stateGroups: readonly (readonly string[])[]
  exitOffsets: Uint32Array
  exits: Uint32Array
}

/**
 * The highways, as junctions and the stretches between them. Both are identified by numbers.
 *
 * A lane is one direction of a stretch: `2 * stretch`, or `2 * stretch + 1` for the opposite one.
 */
export class RoadNetwork {
  readonly count: number

  constructor(
    readonly columns: RoadColumns,
    readonly coast: Coast,
  ) {
    this.count = columns.flags.length
  }

  /** Returns the junction where a lane starts. */
  getStart(lane: number) {
    return this.columns.ends[lane]
  }

  /** Returns the junction that a lane leads to. */
  getEnd(lane: number) {
    return this.columns.ends[lane ^ 1]
  }

  getJunction(junction: number): Point {
    const { latitudes, longitudes } = this.columns
    return { latitude: latitudes[junction] * unit, longitude: longitudes[junction] * unit }
  }

  /** Returns the lanes that lead away from a junction. */
  getLanes(junction: number) {
    const { exits, exitOffsets } = this.columns
    return exits.subarray(exitOffsets[junction], exitOffsets[junction + 1])
  }

  getMiles(lane: number) {
    return this.columns.hundredths[lane >> 1] / 100
  }

  /** Returns the average speed of a truck. For a ferry, it includes the wait. */
  getMph(lane: number) {
    return this.columns.mph[lane >> 1]
  }

  /** Returns a state such as "NY". A border is assumed to be halfway along its stretch. */
  getState(stretch: number, milesAlong: number) {
    const { states, stateGroups, hundredths } = this.columns
    const group = stateGroups[states[stretch]]
    return milesAlong * 200 < hundredths[stretch] ? group[0] : group.at(-1)!
  }

  is(flagName: RoadFlag, lane: number) {
    return (this.columns.flags[lane >> 1] & roadFlags[flagName]) !== 0
  }

  getRank(lane: number): Rank {
    const stretch = lane >> 1
    return rankNames[this.columns.rankEnds.findIndex(end => stretch < end)]
  }

  /** Returns true if two lanes have the same rank and the same main name. */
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

  /** Returns true if two lanes have a name in common. */
  sharesName(lane: number, other: number) {
    const { groups, signOffsets, signs } = this.columns
    const group = groups[lane >> 1]
    const otherGroup = groups[other >> 1]
    if (group === otherGroup) return true
    const end = signOffsets[group + 1]
    const otherEnd = signOffsets[otherGroup + 1]
    for (let index = signOffsets[group]; index < end; index++) {
      const name = Math.floor(signs[index] / compass.length)
      for (let at = signOffsets[otherGroup]; at < otherEnd; at++)
        if (Math.floor(signs[at] / compass.length) === name) return true
    }
    return false
  }

  /** Returns all names of a road, most important first. Ramps and streets have none. */
  readSigns(lane: number): readonly RoadSign[] {
    const { groups, signOffsets, signs } = this.columns
    const group = groups[lane >> 1]
    return Array.from(signs.subarray(signOffsets[group], signOffsets[group + 1]), sign => {
      const direction = sign % compass.length
      return {
        name: this.readName((sign - direction) / compass.length),
        direction: compass[direction && lane & 1 ? ((direction + 1) % 4) + 1 : direction],
      }
    })
  }

  /** Returns the line of a lane, including both ends. */
  readShape(lane: number): Point[] {
    const { columns } = this
    const start = lane & ~1
    const reader = this.openDetails(lane)
    const first = columns.ends[start]
    let latitude = columns.latitudes[first]
    let longitude = columns.longitudes[first]
    const points = [this.getJunction(first)]
    for (let bends = reader?.read() ?? 0; bends > 0; bends--) {
      latitude += reader!.readSigned()
      longitude += reader!.readSigned()
      points.push({ latitude: latitude * unit, longitude: longitude * unit })
    }
    points.push(this.getJunction(this.getEnd(start)))
    return lane & 1 ? points.reverse() : points
  }

  /** Returns where a freeway can be entered and left, including the exits at both ends. */
  readExits(lane: number): Exit[] {
    const reader = this.openDetails(lane)
    if (!reader) return []
    for (let values = 2 * reader.read(); values > 0; values--) reader.read()
    const exits: Exit[] = []
    const end = this.columns.detailOffsets[(lane >> 1) + 1]
    const length = this.columns.hundredths[lane >> 1]
    for (let along = 0; reader.offset < end; ) {
      along += reader.read()
      exits.push({ number: reader.readText(), miles: (lane & 1 ? length - along : along) / 100 })
    }
    return lane & 1 ? exits.reverse() : exits
  }

  /** Returns the stretches in all blocks that touch the box, down to the given rank. */
  *findIn({ south, west, north, east }: Box, lowest: Rank = 'local') {
    const { boxes, rankEnds } = this.columns
    const end = rankEnds[rankNames.indexOf(lowest)]
    for (let stretch = 0, side = 0; stretch < end; stretch += blockSize, side += 4) {
      if (
        boxes[side] * unit <= north &&
        boxes[side + 1] * unit <= east &&
        boxes[side + 2] * unit >= south &&
        boxes[side + 3] * unit >= west
      ) {
        const blockEnd = Math.min(end, stretch + blockSize)
        for (let found = stretch; found < blockEnd; found++) yield found
      }
    }
  }

  private openDetails(lane: number) {
    const { details, detailOffsets } = this.columns
    const stretch = lane >> 1
    const start = detailOffsets[stretch]
    return start < detailOffsets[stretch + 1] ? new ByteReader(details, start) : null
  }

  private findMainName(lane: number) {
    const { groups, signOffsets, signs } = this.columns
    const group = groups[lane >> 1]
    const first = signOffsets[group]
    return first < signOffsets[group + 1] ? Math.floor(signs[first] / compass.length) : null
  }

  private readName(name: number) {
    const { names, nameOffsets } = this.columns
    return decodeText(names.subarray(nameOffsets[name], nameOffsets[name + 1]))
  }
}
