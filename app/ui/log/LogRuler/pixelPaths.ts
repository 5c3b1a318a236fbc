import { drawGrid, drawRectangle } from 'app/models/reports/logRuler'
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
      .map(([start, length]) => drawRectangle(start, top, length, stroke))
      .join('')
  }
  // A mark over the whole height ends with the grid.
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
