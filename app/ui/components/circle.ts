export interface Point {
  x: number
  y: number
}

/** The point of a circle at an angle in degrees, clockwise from the top. */
export function pointAt(angle: number, radius: number, centre: Point): Point {
  const radians = ((angle - 90) * Math.PI) / 180
  return { x: centre.x + radius * Math.cos(radians), y: centre.y + radius * Math.sin(radians) }
}

/** The radius of the line along which a ring is drawn; one unit of room stays around it. */
export const getMeterRadius = (width: number, height: number, strokeWidth: number) =>
  Math.min(width, height) / 2 - strokeWidth / 2 - 1

/**
 * The coloured part of a meter's ring, clockwise: from `value` to the top, or with `reverseColor` from
 * the top to `value`. Round ends need an angle as long as the ring is thick: the `shortest`.
 */
export function getMeterArc(value: number, reverseColor: boolean, shortest: number) {
  const used = value <= 0 ? 0 : value >= 360 ? 360 : Math.max(value, shortest)
  return reverseColor ? { from: 0, to: used } : { from: used, to: 360 }
}
