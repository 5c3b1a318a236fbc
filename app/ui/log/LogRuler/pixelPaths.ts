import { PixelRatio } from 'react-native'

/** In unit coordinates, as the log's geometry gives them. */
interface UnitLine {
  x1: number
  y1: number
  x2: number
  y2: number
  strokeColor: string
  strokeWidth: number
  dashPattern: readonly number[]
}

/** What has one colour is drawn at once. */
export interface ColoredPath {
  color: string
  d: string
}

interface Area {
  width: number
  height: number
  /** Of strokes and dashes. */
  scale: number
}

/**
 * Horizontal and vertical lines as rectangles of whole device pixels: a stroke that lies between two
 * pixels is blurred. A vertical line reaches around the ends of the lines that it connects.
 */
export function drawLines(lines: readonly UnitLine[], area: Area): ColoredPath[] {
  const paths = new Map<string, string>()
  for (const line of lines) {
    const path = paths.get(line.strokeColor) ?? ''
    paths.set(line.strokeColor, path + drawLine(line, area))
  }
  return [...paths].map(([color, d]) => ({ color, d }))
}

function drawLine(
  { x1, y1, x2, y2, strokeWidth, dashPattern }: UnitLine,
  { width, height, scale }: Area,
) {
  const stroke = measure(strokeWidth * scale)
  const edge = (center: number) => snap(center - (strokeWidth * scale) / 2)
  // At the ends of the day there is no other line to reach to.
  const left = x1 > 0 ? edge(x1 * width) : 0
  const right = x2 < 1 ? edge(x2 * width) : snap(x2 * width)
  const [top, bottom] = [edge(Math.min(y1, y2) * height), edge(Math.max(y1, y2) * height)]
  const dashes = dashPattern.map(length => measure(length * scale))
  if (y1 === y2) {
    return cut(left, right, dashes)
      .map(([start, length]) => rectangle(start, top, length, stroke))
      .join('')
  }
  // A mark over the whole height ends with the grid.
  const end = dashes.length > 0 ? snap(height) : bottom + stroke
  return cut(Math.max(0, top), end, dashes)
    .map(([start, length]) => rectangle(left, start, stroke, length))
    .join('')
}

interface GridSize {
  hours: number
  width: number
  height: number
}

const ROWS = 4

/** Lines around the rows and between the hours, and short ones at the quarters of each hour. */
export function drawGrid({ hours, width, height }: GridSize) {
  const line = measure(0.67)
  const hour = width / hours
  const row = height / ROWS
  const edge = (center: number) => snap(center - line / 2)
  const [right, bottom] = [edge(width) + line, edge(height) + line]
  let lines = ''
  let ticks = ''
  for (let index = 0; index <= hours; index++) {
    lines += rectangle(edge(index * hour), edge(0), line, bottom - edge(0))
  }
  for (let index = 0; index <= ROWS; index++) {
    lines += rectangle(edge(0), edge(index * row), right - edge(0), line)
  }
  for (let quarter = 0; quarter < hours * 4; quarter++) {
    if (quarter % 4 === 0) continue
    const length = snap(row * (quarter % 2 ? 0.25 : 0.45))
    // They stand and hang on the lines in the middle, which leaves room at the outer ones for names.
    for (let index = 0; index < ROWS; index++) {
      const y = index < ROWS / 2 ? edge((index + 1) * row) - length : edge(index * row) + line
      ticks += rectangle(edge((quarter * hour) / 4), y, line, length)
    }
  }
  return { lines, ticks }
}

const snap = (position: number) => PixelRatio.roundToNearestPixel(position)
/** At least one pixel. */
const measure = (length: number) => snap(length) || 1 / PixelRatio.get()

/** The dashes of a stretch, each with its length; without a pattern the whole. */
function cut(start: number, end: number, [dash, gap]: readonly number[]) {
  if (!dash) return [[start, end - start]] as const
  const count = Math.ceil((end - start) / (dash + gap))
  return Array.from({ length: count }, (_, index) => {
    const from = start + index * (dash + gap)
    return [from, Math.min(dash, end - from)] as const
  })
}

const rectangle = (x: number, y: number, width: number, height: number) =>
  width > 0 && height > 0
    ? `M${round(x)} ${round(y)}h${round(width)}v${round(height)}h${round(-width)}z`
    : ''

const round = (value: number) => Math.round(value * 1000) / 1000
