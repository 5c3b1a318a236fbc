// @vitest-environment happy-dom
import type { MapCanvasProps } from 'app/platform/mapCanvas/types'
import { SceneStore } from 'app/services/navigation/SceneStore'
import type { NavigationSdk } from 'app/services/navigation/types'
import { createAppStore } from 'app/store'
import type { Services } from 'app/types'
import { act } from 'react'
import { drawHideable } from 'simulation/testing/screen'
import { expect, test, vi } from 'vitest'
import { SceneMap } from './SceneMap'

/**
 * Holds the props of the latest render of the canvas. The tests play the native map by calling its
 * callbacks, and read from `start` where a new map would begin.
 */
let canvas: MapCanvasProps
vi.mock('app/platform/mapCanvas', () => ({
  MapCanvas: (props: MapCanvasProps) => {
    canvas = props
    return null
  },
}))
// `SceneMap` draws its canvas only with land and a measured size, so both are fixed here.
vi.mock('./useLand', () => ({ useLand: () => 'land' }))
vi.mock('app/ui/hooks/useComponentSize', () => ({
  useComponentSize: () => [{ width: 390, height: 844 }, () => {}],
}))

const drawMap = (sdk: Partial<NavigationSdk>) =>
  drawHideable(
    createAppStore({} as Services),
    <SceneMap
      sdk={sdk as NavigationSdk}
      mapViewType="mapViewType3DNoWidgets"
      orientationMode="mapOrientationNorthUp"
      covered={{}}
      isHidden={false}
      onFail={() => {}}
    />,
  )

// `isHidden` stays false in this test. The hiding is done from outside by `drawHideable`, so the
// map has to catch up without a change of its props.
test('a map that was hidden shows the latest changes as soon as it is visible again', async () => {
  const scene = new SceneStore()
  const hide = await drawMap({ scene })
  const getColors = () => document.querySelector('[style*=background]')!.getAttribute('style')
  const day = getColors()
  await hide(true)
  await act(async () => scene.set({ isNight: true }))
  await hide(false)
  expect(getColors()).not.toBe(day)
})

test("the first map shows a loading message until its roads are there or can't be loaded", async () => {
  // Does nothing until `findLargeTowns` is called, which replaces it with the rejection of the
  // pending request. That lets the test choose when loading fails.
  let fail = () => {}
  const findLargeTowns = () =>
    new Promise<never>((_, reject) => {
      fail = () => reject(new Error('no towns'))
    })
  await drawMap({ scene: new SceneStore(), findLargeTowns })
  const isLoading = () => document.body.textContent!.includes('Loading the map…')
  await act(async () => canvas.onArea({ south: 39, west: -106, north: 41, east: -104, zoom: 9 }))
  expect(isLoading()).toBe(true)
  await act(async () => fail())
  expect(isLoading()).toBe(false)
})

test('a recreated map starts where the driver had dragged it, until it follows the truck again', async () => {
  const scene = new SceneStore()
  scene.set({ truck: { latitude: 39.1, longitude: -94.58, heading: 0 } })
  await drawMap({ scene, findLargeTowns: async () => [] })
  // Longitude comes first here, unlike in the truck's position. The middle between south and north
  // would be (39.6 + 41) / 2 = 40.3, so a start at 39.7 proves that the reported center is used.
  const center: [number, number] = [-105, 39.7]
  await act(async () => {
    scene.set({ camera: 'free' })
    // A tilted map shows more of the area ahead than of the area behind.
    canvas.onArea({ south: 39.6, west: -106, north: 41, east: -104, zoom: 9, center, bearing: 20 })
  })
  expect(canvas.start).toMatchObject({ center, zoom: 9, bearing: 20, pitch: 50 })
  // Following and releasing need separate `act` calls. `SceneMap` forgets the dragged area when it
  // renders with a camera that isn't free, and a single batch could skip that render.
  await act(async () => scene.set({ camera: 'follow' }))
  await act(async () => scene.set({ camera: 'free' }))
  // With the dragged area forgotten and no routes to frame, the start falls back to the truck.
  expect(canvas.start.center).toEqual([-94.58, 39.1])
})
