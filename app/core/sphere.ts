export interface Point {
  latitude: number
  longitude: number
}

/** In degrees. */
export interface Box {
  south: number
  west: number
  north: number
  east: number
}

const radiusInMiles = 3959

/** Returns the angle between two points, as seen from the center of the earth, in radians. */
export function getArc(a: Point, b: Point) {
  const [from, to] = [toRadians(a.latitude), toRadians(b.latitude)]
  const haversine =
    Math.sin((to - from) / 2) ** 2 +
    Math.cos(from) * Math.cos(to) * Math.sin(toRadians(b.longitude - a.longitude) / 2) ** 2
  return 2 * Math.asin(Math.min(1, Math.sqrt(haversine)))
}

export const getMiles = (a: Point, b: Point) => radiusInMiles * getArc(a, b)

/**
 * Returns the initial heading of the direct line from `a` to `b`, in degrees clockwise from north.
 */
export function getHeading(a: Point, b: Point) {
  const [from, to] = [toRadians(a.latitude), toRadians(b.latitude)]
  const east = toRadians(b.longitude - a.longitude)
  const y = Math.sin(east) * Math.cos(to)
  const x = Math.cos(from) * Math.sin(to) - Math.sin(from) * Math.cos(to) * Math.cos(east)
  return ((Math.atan2(y, x) * 180) / Math.PI + 360) % 360
}

/** Returns the turn from one heading to another in degrees. A turn to the left is negative. */
export const getTurn = (from: number, to: number) => ((to - from + 540) % 360) - 180

/**
 * Returns the position on the line from `a` to `b` that is closest to the point, from 0 (at `a`) to
 * 1 (at `b`).
 */
export function project(point: Point, a: Point, b: Point) {
  const shrink = Math.cos(toRadians(point.latitude))
  const [width, height] = [(b.longitude - a.longitude) * shrink, b.latitude - a.latitude]
  const [x, y] = [(point.longitude - a.longitude) * shrink, point.latitude - a.latitude]
  const length = width * width + height * height
  return length === 0 ? 0 : Math.min(1, Math.max(0, (x * width + y * height) / length))
}

/**
 * Returns the distance in miles between the point and the line from `a` to `b`, as on a flat map.
 */
export function getMilesBeside(point: Point, a: Point, b: Point) {
  const share = project(point, a, b)
  const north = a.latitude + (b.latitude - a.latitude) * share - point.latitude
  const east = a.longitude + (b.longitude - a.longitude) * share - point.longitude
  return radiusInMiles * toRadians(Math.hypot(north, east * Math.cos(toRadians(point.latitude))))
}

export const interpolate = (a: Point, b: Point, share: number): Point => ({
  latitude: a.latitude + (b.latitude - a.latitude) * share,
  longitude: a.longitude + (b.longitude - a.longitude) * share,
})

const toRadians = (degrees: number) => (degrees * Math.PI) / 180
