// Makes assets/roads.bin, the highways for navigation, from roads.txt.gz and border.txt in this
// folder and assets/land.geojson: node tools/roads/makeRoads.mjs
import { readFileSync, writeFileSync } from 'node:fs'
import { gunzipSync, gzipSync } from 'node:zlib'

const target = 'assets/roads.bin'

/** In degrees, about 11 meters. */
const roadUnit = 1e-4
/** In degrees, about 110 meters. */
const coastUnit = 1e-3
/** Bends closer than this to a straight line are left out: 50 meters, in degrees of latitude. */
const tolerance = 0.00045
/** How many stretches or coast lines share a box around them. */
const blockSize = 64

/** The bit of each flag, as in `RoadNetwork.ts`. */
const flags = { f: 1, t: 2, h: 4, x: 8, c: 16, w: 32, r: 64, s: 128 }
const compass = '-NESW'

const readSource = name => readFileSync(`${import.meta.dirname}/${name}`)
const { junctions, stretches } = readRoads(gunzipSync(readSource('roads.txt.gz')))
numberJunctions()
for (const stretch of stretches) shape(stretch)
stretches.sort((a, b) => a.rank - b.rank || a.place - b.place)

const bytes = []
writeJunctions()
writeStretches()
writeNames()
writeStates()
const { features } = JSON.parse(readFileSync('assets/land.geojson', 'utf8'))
writeAreas(features, readLines(readSource('border.txt')).map(readPoint))
const file = Uint8Array.from(bytes)
writeFileSync(target, file)
const toMB = size => (size / 1e6).toFixed(2)
console.log(
  `${stretches.length} stretches, ${toMB(file.length)} MB, packed ${toMB(gzipSync(file).length)} MB`,
)

function readRoads(text) {
  const lines = readLines(text)
  const takeList = () => lines.splice(0, Number(lines.shift().split(' ')[1]))
  const junctions = takeList().map((line, index) => {
    const point = readPoint(line)
    return { index, point, place: toHilbert(point) }
  })
  const stretches = takeList().map(line => {
    const [from, to, marks, rank, mph, miles, reach, states, names, exits, points] = line.split(';')
    const [start, end] = [junctions[from], junctions[to]]
    if (!start || !end || (!names && !/[rs]/.test(marks))) throw new Error(`what is this? ${line}`)
    if (marks.includes('f') && hasGridCrossings(exits)) throw new Error(`no freeway: ${line}`)
    return {
      start,
      end,
      flags: [...marks].reduce((sum, mark) => sum | (flags[mark] ?? 0), 0),
      rank: Number(rank),
      mph: Number(mph),
      miles: Math.round(miles * 100),
      reach: Number(reach),
      states,
      names,
      exits: exits ? exits.split(' ').map(exit => exit.split('@')) : [],
      points: points ? points.split(',').map(readPoint) : [],
    }
  })
  return { junctions, stretches }
}

/**
 * Returns true if exits have names such as "600W", from a grid of farm roads. A freeway may end at
 * such a crossing, but has none along the way.
 */
function hasGridCrossings(exits) {
  const isNamed = exits.split(' ').map(exit => /^\d{3,}[NESW]@/.test(exit))
  return isNamed.slice(1).includes(true) && isNamed.slice(0, -1).includes(true)
}

function readLines(text) {
  return `${text}`.split('\n').filter(line => line && !line.startsWith('#'))
}

function readPoint(text) {
  return text.split(' ').map(Number)
}

/** Gives neighboring junctions similar numbers, which take less space. */
function numberJunctions() {
  junctions.sort((a, b) => a.place - b.place)
  for (const [index, junction] of junctions.entries()) junction.index = index
}

/** Leaves out invisible bends, and finds the box around the stretch. */
function shape(stretch) {
  const line = [stretch.start.point, ...stretch.points, stretch.end.point]
  stretch.line = simplify(line).map(point => point.map(value => Math.round(value / roadUnit)))
  stretch.box = getBox(stretch.line)
  const [south, west, north, east] = stretch.box
  stretch.place = toHilbert([((south + north) / 2) * roadUnit, ((west + east) / 2) * roadUnit])
}

function writeJunctions() {
  write(junctions.length)
  for (const axis of [0, 1])
    writeSteps(junctions.map(({ point }) => Math.round(point[axis] / roadUnit)))
}

/** Writes one property of all stretches after another, which compresses best. */
function writeStretches() {
  write(stretches.length)
  for (let rank = 0; rank < 6; rank++)
    write(stretches.filter(stretch => stretch.rank === rank).length)
  for (const { flags } of stretches) bytes.push(flags)
  for (const { mph } of stretches) bytes.push(mph)
  for (const { reach } of stretches) bytes.push(reach)
  writeSteps(stretches.map(({ start }) => start.index))
  for (const { start, end } of stretches) writeSigned(end.index - start.index)
  for (const { miles } of stretches) write(miles)

  const details = stretches.map(describeDetails)
  for (const detail of details) write(detail.length)
  for (const detail of details) for (const byte of detail) bytes.push(byte)

  writeBoxes(stretches.map(({ box }) => box))
}

/** Returns the bends, each relative to the previous one, then the exits. */
function describeDetails({ line, exits }) {
  const detail = []
  if (line.length === 2 && exits.length === 0) return detail
  write(line.length - 2, detail)
  for (let index = 1; index < line.length - 1; index++) {
    for (const axis of [0, 1]) writeSigned(line[index][axis] - line[index - 1][axis], detail)
  }
  let before = 0
  for (const [number, miles] of exits) {
    const along = Math.round(miles * 100)
    write(along - before, detail)
    writeText(number, detail)
    before = along
  }
  return detail
}

/** Writes the signs of each stretch as a number. Neighboring stretches often share their signs. */
function writeNames() {
  const groups = new Map()
  const names = new Map()
  const findIndex = (map, key) => {
    if (!map.has(key)) map.set(key, map.size)
    return map.get(key)
  }
  for (const stretch of stretches) {
    const newest = groups.size
    const index = findIndex(groups, stretch.names)
    write(newest - index)
  }
  const signs = [...groups.keys()].map(group => (group ? group.split('/') : []))
  write(signs.length)
  for (const { length } of signs) write(length)
  for (const sign of signs.flat()) {
    const newest = names.size
    const index = findIndex(names, sign.slice(1))
    write((newest - index) * compass.length + compass.indexOf(sign[0]))
  }
  const texts = [...names.keys()].map(name => Buffer.from(name))
  write(texts.length)
  for (const { length } of texts) write(length)
  for (const text of texts) for (const letter of text) bytes.push(letter)
}

/** Neighboring stretches are usually in the same state, which is written once for all of them. */
function writeStates() {
  const texts = [...new Set(stretches.map(({ states }) => states))]
  write(texts.length)
  for (const text of texts) writeText(text)
  const starts = stretches.flatMap(({ states }, index) =>
    states === stretches[index - 1]?.states ? [] : [index],
  )
  for (const [index, start] of starts.entries()) {
    write(texts.indexOf(stretches[start].states))
    write((starts[index + 1] ?? stretches.length) - start)
  }
}

/**
 * Writes the outlines of land and lakes near roads, and of the United States. Each area is to the
 * left of its outline.
 */
function writeAreas(features, border) {
  const [south, west, north, east] = getBox(junctions.map(({ point }) => point))
  const isNear = ring => {
    const box = getBox(ring)
    const unit = 1 / coastUnit
    return (
      box[0] < north * unit && box[1] < east * unit && box[2] > south * unit && box[3] > west * unit
    )
  }
  const [land, lakes] = ['land', 'lakes'].map(kind =>
    features
      .find(({ properties }) => properties.kind === kind)
      .geometry.coordinates.flatMap(area =>
        area.map((ring, index) =>
          turnRing(
            ring.map(([longitude, latitude]) => [latitude, longitude]),
            index === 0,
          ),
        ),
      )
      .filter(isNear),
  )
  const rings = [...land, ...lakes, turnRing(border, true)]
  write(land.flat().length)
  write(lakes.flat().length)
  write(rings.length)
  for (const { length } of rings) write(length)
  for (const axis of [0, 1]) writeSteps(rings.flat().map(point => point[axis]))
  // The line from the previous point belongs to the box, too.
  writeBoxes(
    rings.flatMap(ring => ring.map((point, index) => getBox([ring[index - 1] ?? point, point]))),
  )
}

/** Writes each number as the difference from the previous one. */
function writeSteps(values) {
  let last = 0
  for (const value of values) {
    writeSigned(value - last)
    last = value
  }
}

function turnRing(ring, isOuter) {
  const points = ring
    .map(point => point.map(value => Math.round(value / coastUnit)))
    .filter(([y, x], index, all) => y !== all[index - 1]?.[0] || x !== all[index - 1][1])
  let area = 0
  for (const [index, [y, x]] of points.entries()) {
    const [lastY, lastX] = points.at(index - 1)
    area += lastX * y - x * lastY
  }
  return area > 0 === isOuter ? points : points.reverse()
}

function writeBoxes(boxes) {
  let last = [0, 0, 0, 0]
  for (let index = 0; index < boxes.length; index += blockSize) {
    const box = getBox(
      boxes.slice(index, index + blockSize).flatMap(([south, west, north, east]) => [
        [south, west],
        [north, east],
      ]),
    )
    for (const [side, value] of box.entries()) writeSigned(value - last[side])
    last = box
  }
}

function getBox(points) {
  const [latitudes, longitudes] = [0, 1].map(axis => points.map(point => point[axis]))
  return [
    Math.min(...latitudes),
    Math.min(...longitudes),
    Math.max(...latitudes),
    Math.max(...longitudes),
  ]
}

/** Writes seven bits per byte. The highest bit is set if more bytes follow. */
function write(value, to = bytes) {
  let rest = value
  while (rest > 127) {
    to.push((rest & 127) | 128)
    rest >>>= 7
  }
  to.push(rest)
}

function writeSigned(value, to = bytes) {
  write(value < 0 ? -2 * value - 1 : 2 * value, to)
}

function writeText(text, to = bytes) {
  const letters = Buffer.from(text)
  write(letters.length, to)
  to.push(...letters)
}

/** Returns a point's position on a curve that visits neighboring points soon after each other. */
function toHilbert([latitude, longitude]) {
  let [x, y] = [Math.floor(((longitude + 180) / 180) * 65536), Math.floor((latitude / 90) * 65536)]
  let place = 0
  for (let size = 32768; size > 0; size /= 2) {
    const [isEast, isNorth] = [(x & size) > 0, (y & size) > 0]
    place += size * size * (isEast ? (isNorth ? 2 : 3) : isNorth ? 1 : 0)
    if (!isNorth) {
      if (isEast) [x, y] = [65535 - x, 65535 - y]
      ;[x, y] = [y, x]
    }
  }
  return place
}

/** Leaves out points that are almost on the line between their neighbors. */
function simplify(points) {
  const [first, last] = [points[0], points.at(-1)]
  let [farthest, distance] = [0, tolerance]
  for (const [index, point] of points.entries()) {
    const away = measure(point, first, last)
    if (away > distance) [farthest, distance] = [index, away]
  }
  if (farthest === 0) return [first, last]
  return [
    ...simplify(points.slice(0, farthest + 1)).slice(0, -1),
    ...simplify(points.slice(farthest)),
  ]
}

/** Returns the distance from a point to the line between two others, in degrees of latitude. */
function measure([y, x], [fromY, fromX], [toY, toX]) {
  const shrink = Math.cos((y * Math.PI) / 180)
  const [width, height] = [(toX - fromX) * shrink, toY - fromY]
  const [right, up] = [(x - fromX) * shrink, y - fromY]
  const length = width ** 2 + height ** 2
  const along = length && (right * width + up * height) / length
  const share = Math.min(1, Math.max(0, along))
  return Math.hypot(right - share * width, up - share * height)
}
