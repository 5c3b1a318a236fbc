import { type Box, getMiles, type Point } from 'app/core/sphere'
import type { MapArea, MapLook, MapMove } from 'app/platform/mapCanvas/types'
import { getFrame, getPoints, type Scene } from 'app/services/navigation/SceneStore'
import type { MapOrientation, MapViewType } from 'app/services/navigation/types'
import type { Size } from 'app/ui/hooks/dimensions'
import { scaleFactor } from 'app/ui/theme'

export interface Covered {
  top?: number
  left?: number
  right?: number
  bottom?: number
}

/** On a closer map, drivers would see that roads and shores aren't drawn exactly where they are. */
export const maxZoom = 13
/** The contiguous United States. */
const states: Box = { south: 24.5, west: -124.8, north: 49.4, east: -67 }
/** The area that the map covers. Outside it, a truck would appear in an empty sea. */
const drawn: Box = { south: 7, west: -172, north: 84, east: -52 }

const tileSize = 512
/** Length in miles. */
const equator = 24_901
/** Space around routes and markers for their labels and pins, in pixels. */
const margin = 44 * scaleFactor
const tilt = 50
/** The share of the free part that shows the road ahead. The truck is in the center of the rest. */
const shift = 0.5
const followZooms = { farthest: 8.5, nearest: 12 }

interface Situation extends Pick<Scene, 'camera' | 'truck' | 'turn'> {
  mapViewType: MapViewType
  orientationMode: MapOrientation
  size: Size
  covered: Covered
}

/** Returns the map's view for a situation. Leaves out what the driver has set by moving the map. */
export function getLook(situation: Situation): MapLook {
  const { camera, truck, turn, mapViewType, orientationMode, size, covered } = situation
  const { top = 0, left = 0, right = 0, bottom = 0 } = covered
  const is3D = mapViewType.startsWith('mapViewType3D')
  const turns = is3D || orientationMode === 'mapOrientationHeadingUp'
  const pitch = is3D ? tilt : 0
  if (camera === 'free') return { pitch, ...(!turns && { bearing: 0 }) }
  if (camera !== 'follow' || !truck || !isInside(truck, drawn)) {
    const padding = { top, left, right, bottom }
    return {
      ...fitFrame(camera === 'follow' ? states : camera, size, padding),
      bearing: 0,
      pitch: 0,
      padding,
    }
  }
  const ahead = ((turns ? 0 : truck.heading) * Math.PI) / 180
  const height = shift * Math.max(0, size.height - top - bottom) * Math.cos(ahead)
  const width = shift * Math.max(0, size.width - left - right) * Math.sin(ahead)
  return {
    center: [truck.longitude, truck.latitude],
    // A tilted map appears farther away, so zoom in.
    zoom: getFollowZoom(truck, turn, Math.hypot(width, height)) + (is3D ? 0.5 : 0),
    bearing: turns ? truck.heading : 0,
    pitch,
    padding: {
      top: Math.round(top + Math.max(0, height)),
      bottom: Math.round(bottom + Math.max(0, -height)),
      right: Math.round(right + Math.max(0, width)),
      left: Math.round(left + Math.max(0, -width)),
    },
  }
}

/**
 * Returns the view with which a new map starts while the driver looks around freely. If the driver
 * had moved this map, it starts at the same place.
 */
export function getStart(
  situation: Situation & Pick<Scene, 'isGuiding'>,
  routesFrame: Box | null,
  dragged: MapArea | null = null,
): MapLook {
  if (dragged) {
    const { center = getMiddle(dragged), zoom, bearing = 0 } = dragged
    const padding = { top: 0, left: 0, right: 0, bottom: 0 }
    return { ...getLook(situation), center, zoom, bearing, padding }
  }
  return getLook({
    ...situation,
    camera: situation.isGuiding || !routesFrame ? 'follow' : routesFrame,
  })
}

/** Returns the area that contains all routes, or null if there are none. */
export const frameRoutes = (routes: Scene['routes']) =>
  routes.length > 0 ? getFrame(getPoints(routes)) : null

const isInside = ({ latitude, longitude }: Point, { south, west, north, east }: Box) =>
  latitude >= south && latitude <= north && longitude >= west && longitude <= east

/**
 * Returns the closest zoom at which the next turn is still visible. It changes in half steps, so
 * that the map doesn't move all the time.
 */
function getFollowZoom(truck: Point, turn: Point | null, pixelsAhead: number) {
  const miles = turn ? getMiles(truck, turn) : Number.POSITIVE_INFINITY
  const milesAround = equator * Math.cos((truck.latitude * Math.PI) / 180)
  const zoom = Math.log2((pixelsAhead * milesAround) / miles / tileSize)
  const { farthest, nearest } = followZooms
  return Math.min(nearest, Math.max(farthest, Math.round(2 * zoom) / 2))
}

/** Returns how the map moves from one view to the next, or null if it doesn't have to. */
export function getMove(from: MapLook, to: MapLook): MapMove | null {
  const isSame = (name: keyof MapLook) => JSON.stringify(from[name]) === JSON.stringify(to[name])
  const names = Object.keys(to) as (keyof MapLook)[]
  if (names.every(isSame)) return null
  if (!from.center || !to.center) return { duration: 700 }
  const pixels =
    Math.hypot(
      (to.center[0] - from.center[0]) / 360,
      toMercator(to.center[1]) - toMercator(from.center[1]),
    ) *
    tileSize *
    2 ** to.zoom!
  const isTurned = !names.every(name => name === 'center' || isSame(name))
  // Such a small step isn't visible, and each frame of an animation uses power.
  if (pixels < 3 && !isTurned) return { duration: 0 }
  // A steady movement lasts until the truck's next position arrives.
  return pixels < 100 ? { duration: 1000, isSteady: true } : { duration: 700 }
}

/** Returns the closest view that shows the whole frame in the free part. */
function fitFrame(frame: Box, size: Size, padding: Required<Covered>) {
  const { south, west, north, east } = frame
  const width = Math.max(1, size.width - padding.left - padding.right - 2 * margin)
  const height = Math.max(1, size.height - padding.top - padding.bottom - 2 * margin)
  const scale = Math.min(
    width / ((east - west) / 360),
    height / (toMercator(north) - toMercator(south)),
  )
  return {
    center: getMiddle(frame),
    zoom: Math.min(followZooms.nearest, Math.log2(scale / tileSize)),
  }
}

const getMiddle = ({ south, west, north, east }: Box): [longitude: number, latitude: number] => [
  (west + east) / 2,
  fromMercator((toMercator(south) + toMercator(north)) / 2),
]

/** Returns the distance from the equator to the north, as a share of the world's width. */
const toMercator = (latitude: number) =>
  Math.log(Math.tan(Math.PI / 4 + (latitude * Math.PI) / 360)) / (2 * Math.PI)

const fromMercator = (share: number) =>
  (360 / Math.PI) * Math.atan(Math.exp(share * 2 * Math.PI)) - 90
