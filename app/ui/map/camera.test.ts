/*
 * Checks the camera's calculations without a map. `getLook` turns a situation into a camera
 * position, `project` computes where that position draws a place, and the tests compare the
 * resulting pixels with the free part of the screen. `getStart` and `getMove` are tested with the
 * looks from `getLook`, for a new map and for the step from one look to the next.
 */
import type { Route } from 'app/services/navigation/roads/route'
import { expect, test } from 'vitest'
import { frameRoutes, getLook, getMove, getStart } from './camera'

const size = { width: 390, height: 844 }
/**
 * Leaves a free part from x 0 to 330 and from y 100 to 684, with its middle at 165, 392. There is
 * no left edge here, yet `project` needs a number for it, so `getLook` has to fill it in.
 */
const covered = { top: 100, bottom: 160, right: 60 }
const kansasCity = { latitude: 39.1, longitude: -94.58, heading: 0 }
const situation = {
  camera: 'follow' as const,
  truck: kansasCity,
  turn: null,
  mapViewType: 'mapViewType2DNoWidgets' as const,
  orientationMode: 'mapOrientationNorthUp' as const,
  size,
  covered,
}

/** Returns where a map that faces north without a tilt draws a place. */
function project(look: ReturnType<typeof getLook>, latitude: number, longitude: number) {
  const { center, zoom, padding } = look
  const { top, left, right, bottom } = padding!
  // The world is 512 pixels wide at zoom 0 and doubles with each level. `toY` returns the Mercator
  // height as a fraction of that width, 0 at the equator and growing northward. Screen coordinates
  // grow downward, hence the subtraction for `y`.
  const scale = 512 * 2 ** zoom!
  const toY = (degrees: number) =>
    Math.log(Math.tan(Math.PI / 4 + (degrees * Math.PI) / 360)) / (2 * Math.PI)
  return {
    x: (left + size.width - right) / 2 + ((longitude - center![0]) / 360) * scale,
    y: (top + size.height - bottom) / 2 - (toY(latitude) - toY(center![1])) * scale,
  }
}

// A large area, one of 0.1 degrees and a strip 57 degrees wide but only 1 degree high.
test.each([
  { south: 27.5, west: -99.5, north: 41.9, east: -87.6 },
  { south: 39, west: -94.6, north: 39.1, east: -94.5 },
  { south: 25, west: -124, north: 26, east: -67 },
])('the area from $south, $west to $north, $east fits into the free part of the map', camera => {
  // The 3D view is deliberate: an area has to be shown flat and facing north even then, which
  // `project` also relies on.
  const look = getLook({ ...situation, camera, mapViewType: 'mapViewType3D' })
  const northWest = project(look, camera.north, camera.west)
  const southEast = project(look, camera.south, camera.east)
  expect(look).toMatchObject({ bearing: 0, pitch: 0 })
  // Keeps small areas from being enlarged too far. At zoom 11, 0.1 degrees of longitude take 512 *
  // 2 ** 11 / 3600 = 291 pixels, which fits into the 330 free ones.
  expect(look.zoom).toBeLessThanOrEqual(11)
  expect(northWest.x).toBeGreaterThan(0)
  expect(northWest.y).toBeGreaterThan(covered.top)
  expect(southEast.x).toBeLessThan(size.width - covered.right)
  expect(southEast.y).toBeLessThan(size.height - covered.bottom)
})

test('a map recreated while the driver looks around starts with the routes or the truck', () => {
  const free = { ...situation, camera: 'free' as const, isGuiding: false }
  const denver = { latitude: 39.7, longitude: -105 }
  const route = { segments: [{ points: [kansasCity, denver] }] } as unknown as Route
  const [x] = getStart(free, frameRoutes([route])).center!
  // The middle between -94.58 and -105 is -99.79.
  expect(x).toBeCloseTo((kansasCity.longitude + denver.longitude) / 2)
  expect(getStart(free, frameRoutes([]))).toEqual(getLook(situation))
  // During guidance the truck takes precedence, even though there is a route to frame.
  expect(getStart({ ...free, isGuiding: true }, frameRoutes([route]))).toEqual(getLook(situation))
})

test("the map shows more of the road ahead than behind, whatever the truck's heading", () => {
  // This is 392, so the truck must be drawn below 442 when heading north and above 342 when
  // heading south. Heading east, it must be left of 165 - 50 = 115.
  const middle = (covered.top + size.height - covered.bottom) / 2
  const toTruck = (heading: number) => {
    const look = getLook({ ...situation, truck: { ...kansasCity, heading } })
    return project(look, kansasCity.latitude, kansasCity.longitude)
  }
  expect(toTruck(0).y).toBeGreaterThan(middle + 50)
  expect(toTruck(180).y).toBeLessThan(middle - 50)
  expect(toTruck(90).x).toBeLessThan((size.width - covered.right) / 2 - 50)
})

test('a phone outside the mapped area shows the United States', () => {
  const berlin = { latitude: 52.52, longitude: 13.4, heading: 0 }
  const look = getLook({ ...situation, truck: berlin })
  // A truck outside the area is treated like an unknown position.
  expect(look).toEqual(getLook({ ...situation, truck: null }))
  expect(project(look, kansasCity.latitude, kansasCity.longitude).x).toBeGreaterThan(0)
})

test('the map moves with the truck, and stays where the driver has moved it', () => {
  const look = getLook(situation)
  // A degree of latitude is about 69 miles, so 2 miles north add about 0.029 degrees.
  const drive = (miles: number) =>
    getLook({ ...situation, truck: { ...kansasCity, latitude: 39.1 + miles / 69 } })
  // The three distances cover the three results: no move without a change, an immediate jump for a
  // tiny step, and a steady movement for a longer one.
  expect(getMove(look, drive(0))).toBeNull()
  expect(getMove(look, drive(0.02))).toEqual({ duration: 0 })
  expect(getMove(look, drive(2))).toMatchObject({ isSteady: true })

  const free = getLook({ ...situation, camera: 'free' })
  // A free look has no center, so there is nothing to move to as long as zoom, tilt and bearing
  // don't call for it.
  expect(getMove(look, free)).toBeNull()
  expect(getMove(free, look)).not.toBeNull()
  const tilted = getLook({ ...situation, camera: 'free', mapViewType: 'mapViewType3D' })
  // Changing between 2D and 3D still tilts a map that the driver has moved, but leaves its center
  // alone.
  expect(getMove(free, tilted)).not.toBeNull()
  expect(tilted).not.toHaveProperty('center')
})
