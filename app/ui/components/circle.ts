export interface Point {
  x: number
  y: number
}

/** Returns the point on a circle at an angle in degrees, clockwise from the top. */
export function pointAt(angle: number, radius: number, centre: Point): Point {
  const radians = ((angle - 90) * Math.PI) / 180
  return { x: centre.x + radius * Math.cos(radians), y: centre.y + radius * Math.sin(radians) }
}

/**
 * Returns the radius of the middle of the ring's stroke, with one unit of space around the ring.
 */
export const getMeterRadius = (width: number, height: number, strokeWidth: number) =>
  Math.min(width, height) / 2 - strokeWidth / 2 - 1

/**
 * Returns the colored part of a meter's ring in degrees, clockwise: from `value` to the top, or
 * from the top to `value` with `reverseColor`. Round ends need an arc at least as long as the ring
 * is thick, which is `shortest`.
 */
export function getMeterArc(value: number, reverseColor: boolean, shortest: number) {
  const used = value <= 0 ? 0 : value >= 360 ? 360 : Math.max(value, shortest)
  return reverseColor ? { from: 0, to: used } : { from: used, to: 360 }
}
