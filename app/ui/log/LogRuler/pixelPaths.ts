import { drawGrid, drawRectangle } from 'app/models/reports/logRuler'
import { PixelRatio } from 'react-native'

/** A line in unit coordinates, from 0 to 1 across the day and its rows. */
interface UnitLine {
  x1: number
  y1: number
  x2: number
  y2: number
  strokeColor: string
  strokeWidth: number
  dashPattern: readonly number[]
}

/** Lines of the same color are drawn as one path. */
export interface ColoredPath {
  color: string
  d: string
}

interface Area {
  width: number
  height: number
  /** Factor for strokes and dashes. */
  scale: number
}

/**
 * Draws horizontal and vertical lines as rectangles of whole device pixels, because a stroke
 * between two pixels is blurred. A vertical line extends around the ends of the lines that it
 * connects.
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
  // At the start and end of the day, there is no line to connect to.
  const left = x1 > 0 ? edge(x1 * width) : 0
  const right = x2 < 1 ? edge(x2 * width) : snap(x2 * width)
  const [top, bottom] = [edge(Math.min(y1, y2) * height), edge(Math.max(y1, y2) * height)]
  const dashes = dashPattern.map(length => measure(length * scale))
  if (y1 === y2) {
    return cut(left, right, dashes)
      .map(([start, length]) => drawRectangle(start, top, length, stroke))
      .join('')
  }
  // A dashed line marks a time over the full height, so it ends with the grid.
  const end = dashes.length > 0 ? snap(height) : bottom + stroke
  return cut(Math.max(0, top), end, dashes)
    .map(([start, length]) => drawRectangle(left, start, stroke, length))
    .join('')
}

interface GridSize {
  hours: number
  width: number
  height: number
}

export const drawPixelGrid = (size: GridSize) => drawGrid({ ...size, line: measure(0.67), snap })

const snap = (position: number) => PixelRatio.roundToNearestPixel(position)
/** Rounds a length to whole pixels, but to at least one. */
const measure = (length: number) => snap(length) || 1 / PixelRatio.get()

/**
 * Returns the dashes of a line, each with its start and length. Without a pattern, returns the
 * whole line.
 */
function cut(start: number, end: number, [dash, gap]: readonly number[]) {
  if (!dash) return [[start, end - start]] as const
  const count = Math.ceil((end - start) / (dash + gap))
  return Array.from({ length: count }, (_, index) => {
    const from = start + index * (dash + gap)
    return [from, Math.min(dash, end - from)] as const
  })
}
