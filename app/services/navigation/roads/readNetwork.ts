/*
 * Decodes a compact binary file into the typed arrays behind a RoadNetwork and its Coast. All
 * reads go through one shared ByteReader, so their order is the file format: a read that is moved,
 * dropped or started before the last one has finished shifts everything after it. Roads come
 * first, then signs, names and states, then shores. The table of lanes leaving each junction isn't
 * stored but computed from the ends of the stretches. Long loops run in steps, with pauses when
 * the time slice is over.
 */
import { Slices } from 'app/core/async/Slices'
import { ByteReader, type Column } from './ByteReader'
import { Coast } from './Coast'
import { blockSize, compass, type RoadColumns, RoadNetwork, rankNames } from './RoadNetwork'

/** How many numbers to read before checking the time. */
const stepSize = 1000

/** Reads the file that `tools/roads/makeRoads.mjs` creates. */
export async function readNetwork(bytes: Uint8Array) {
  const reader = new ByteReader(bytes)
  const slices = new Slices()
  const inSteps = async (count: number, work: (start: number, end: number) => void) => {
    for (let start = 0; start < count; start += stepSize) {
      work(start, Math.min(count, start + stepSize))
      if (slices.isOver) await slices.rest()
    }
  }
  const readColumn = async <C extends Column>(column: C) => {
    await inSteps(column.length, (start, end) => reader.fill(column, start, end))
    return column
  }
  /** Reads numbers that are stored as the difference to the number `distance` places before. */
  const readSteps = async (column: Int32Array, distance = 1) => {
    await inSteps(column.length, (start, end) => {
      reader.fill(column, start, end)
      for (let index = start; index < end; index++) {
        const value = column[index]
        // The column is decoded in place, so the number before is already final, even if an
        // earlier step read it. The sign is in the lowest bit: 4 means +2, and 3 means -2.
        const before = index < distance ? 0 : column[index - distance]
        column[index] = before + (value & 1 ? -((value + 1) >> 1) : value >> 1)
      }
    })
    return column
  }
  /** Turns lengths into the offset where each part starts, and adds the end of the last part. */
  const addUp = async (offsets: Uint32Array) => {
    // The first offset stays 0. Lengths of 3, 0 and 2 become 0, 3, 3, 5, so an empty part starts
    // and ends at the same offset.
    await inSteps(offsets.length - 1, (start, end) => {
      for (let index = start; index < end; index++) offsets[index + 1] += offsets[index]
    })
    return offsets
  }
  const readOffsets = async (count: number) => {
    const offsets = new Uint32Array(count + 1)
    // The subarray shares its memory with the offsets, so each length lands one place after its
    // part.
    await readColumn(offsets.subarray(1))
    return addUp(offsets)
  }
  /** Reads numbers that are stored by their age. 0 is a new one, and 1 is the newest so far. */
  const readAges = async <C extends Uint16Array | Uint32Array>(column: C, radix = 1) => {
    let newest = 0
    await inSteps(column.length, (start, end) => {
      reader.fill(column, start, end)
      let next = newest
      for (let index = start; index < end; index++) {
        const value = column[index]
        const rest = value % radix
        // Only the quotient is an age; the remainder is kept. With a radix of 8 and 5 numbers so
        // far, 19 is age 2 and remainder 3, which gives (5 - 2) * 8 + 3 = 27.
        column[index] = next * radix + rest + rest - value
        if (value === rest) next++
      }
      newest = next
    })
    return column
  }

  const junctions = reader.read()
  const latitudes = await readSteps(new Int32Array(junctions))
  const longitudes = await readSteps(new Int32Array(junctions))

  const count = reader.read()
  const rankEnds: number[] = []
  for (let rank = 0; rank < rankNames.length; rank++)
    rankEnds.push((rankEnds[rank - 1] ?? 0) + reader.read())
  const flags = reader.take(count)
  const mph = reader.take(count)
  const reach = reader.take(count)
  const froms = await readSteps(new Int32Array(count))
  // Indexed by lane: stretch 7 has lanes 14 and 15, one for each direction, and each entry is the
  // junction where that lane starts.
  const ends = new Uint32Array(2 * count)
  const steps = new Int32Array(count)
  await inSteps(count, (start, end) => {
    reader.fill(steps, start, end)
    for (let stretch = start; stretch < end; stretch++) {
      const step = steps[stretch]
      const from = froms[stretch]
      ends[2 * stretch] = from
      ends[2 * stretch + 1] = from + (step & 1 ? -((step + 1) >> 1) : step >> 1)
    }
  })
  const hundredths = await readColumn(new Uint16Array(count))
  const detailOffsets = await readOffsets(count)
  const details = reader.take(detailOffsets[count])
  // Four numbers for each block, the last of which may be partly filled. Each number is relative
  // to the same one in the previous box.
  const boxes = await readSteps(new Int32Array(4 * Math.ceil(count / blockSize)), 4)

  const groups = await readAges(new Uint16Array(count))
  const signOffsets = await readOffsets(reader.read())
  const signs = await readAges(new Uint32Array(signOffsets.at(-1)!), compass.length)
  const nameOffsets = await readOffsets(reader.read())
  const names = reader.take(nameOffsets.at(-1)!)

  const stateGroups = Array.from({ length: reader.read() }, () => reader.readText().split('/'))
  const states = new Uint8Array(count)
  // States are stored as runs. The pairs (4, 3) and (9, 2) give state 4 to the first three
  // stretches and 9 to the next two.
  for (let start = 0; start < count; ) {
    const state = reader.read()
    const end = start + reader.read()
    states.fill(state, start, end)
    start = end
  }

  const exitOffsets = new Uint32Array(junctions + 1)
  await inSteps(2 * count, (start, end) => {
    // Counts go one place higher, so that adding them up yields where the lanes of each junction
    // start.
    for (let lane = start; lane < end; lane++) exitOffsets[ends[lane] + 1]++
  })
  await addUp(exitOffsets)
  const exits = new Uint32Array(2 * count)
  // A copy, because filling the exits moves these positions on. If the lanes start at junctions 1,
  // 0, 1, 2, the offsets are 0, 1, 3, 4 and the exits 1, 0, 2, 3.
  const free = exitOffsets.slice()
  await inSteps(2 * count, (start, end) => {
    for (let lane = start; lane < end; lane++) exits[free[ends[lane]]++] = lane
  })
  const columns: RoadColumns = {
    latitudes,
    longitudes,
    rankEnds,
    flags,
    mph,
    reach,
    ends,
    hundredths,
    detailOffsets,
    details,
    boxes,
    groups,
    signOffsets,
    signs,
    nameOffsets,
    names,
    states,
    stateGroups,
    exitOffsets,
    exits,
  }

  const landEnd = reader.read()
  const lakesEnd = landEnd + reader.read()
  const shoreOffsets = await readOffsets(reader.read())
  const points = shoreOffsets.at(-1)!
  const isStart = new Uint8Array(points)
  // The last offset equals the number of points. Typed arrays ignore that write past their end.
  for (const start of shoreOffsets) isStart[start] = 1
  const ys = await readSteps(new Int32Array(points))
  const xs = await readSteps(new Int32Array(points))
  const shoreBoxes = await readSteps(new Int32Array(4 * Math.ceil(points / blockSize)), 4)
  const coast = new Coast({ xs, ys, isStart, landEnd, lakesEnd, boxes: shoreBoxes })
  return new RoadNetwork(columns, coast)
}
