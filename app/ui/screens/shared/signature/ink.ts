interface Point {
  x: number
  y: number
}

/**
 * A drawing as SVG paths. Only the last path grows, and it never gets long. So a new point always
 * costs the same, no matter how much there is already.
 */
export interface Ink {
  paths: readonly string[]
  growing: { curve: string; tip: Point; points: number } | null
}

export const noInk: Ink = { paths: [], growing: null }

const maxPoints = 30

export const beginStroke = (ink: Ink, tip: Point): Ink => ({
  paths: getPaths(ink),
  growing: { curve: `M${format(tip)}`, tip, points: 0 },
})

/**
 * Adds a curve around the previous point. A fast finger leaves so few points that straight lines
 * would look angular.
 */
export function extendStroke({ paths, growing }: Ink, tip: Point): Ink {
  if (!growing) return { paths, growing }
  const corner = growing.tip
  const middle = { x: (corner.x + tip.x) / 2, y: (corner.y + tip.y) / 2 }
  const curve = `${growing.curve}Q${format(corner)} ${format(middle)}`
  return growing.points < maxPoints
    ? { paths, growing: { curve, tip, points: growing.points + 1 } }
    : { paths: [...paths, curve], growing: { curve: `M${format(middle)}`, tip, points: 0 } }
}

export const getPaths = ({ paths, growing }: Ink) =>
  growing ? [...paths, `${growing.curve}L${format(growing.tip)}`] : paths

const format = ({ x, y }: Point) => `${x.toFixed(1)} ${y.toFixed(1)}`
