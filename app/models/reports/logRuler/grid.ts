interface GridOptions {
  hours: number
  width: number
  height: number
  /** The width of the lines. */
  line: number
  /** Rounds a position. On a screen, every edge has to be between two pixels. */
  snap?: (position: number) => number
}

const ROWS = 4

/**
 * Draws the empty graph as paths to fill: lines around the rows and hours, and ticks at the quarter
 * hours.
 */
export function drawGrid({ hours, width, height, line, snap = position => position }: GridOptions) {
  const hour = width / hours
  const row = height / ROWS
  const edge = (center: number) => snap(center - line / 2)
  const [right, bottom] = [edge(width) + line, edge(height) + line]
  let lines = ''
  let ticks = ''
  for (let index = 0; index <= hours; index++) {
    lines += drawRectangle(edge(index * hour), edge(0), line, bottom - edge(0))
  }
  for (let index = 0; index <= ROWS; index++) {
    lines += drawRectangle(edge(0), edge(index * row), right - edge(0), line)
  }
  for (let quarter = 0; quarter < hours * 4; quarter++) {
    if (quarter % 4 === 0) continue
    const length = snap(row * (quarter % 2 ? 0.25 : 0.45))
    // The ticks start at the inner lines, which leaves room for labels at the outer ones.
    for (let index = 0; index < ROWS; index++) {
      const y = index < ROWS / 2 ? edge((index + 1) * row) - length : edge(index * row) + line
      ticks += drawRectangle(edge((quarter * hour) / 4), y, line, length)
    }
  }
  return { lines, ticks }
}

export const drawRectangle = (x: number, y: number, width: number, height: number) =>
  width > 0 && height > 0
    ? `M${round(x)} ${round(y)}h${round(width)}v${round(height)}h${round(-width)}z`
    : ''

const round = (value: number) => Math.round(value * 1000) / 1000
