// @vitest-environment happy-dom
import type { Map as MapView } from 'maplibre-gl'
import { afterEach, expect, test, vi } from 'vitest'
import { type DrawnMap, keepMap, takeSpareMap } from './drawMap'

const addPlace = () => document.body.appendChild(document.createElement('div'))

/**
 * Has just the methods that keeping and taking a map call, so no WebGL is needed.
 */
function openMap(place: HTMLElement, owner = 'ruth') {
  const container = place.appendChild(document.createElement('div'))
  const view = { getContainer: () => container, stop: vi.fn(), jumpTo: vi.fn(), remove: vi.fn() }
  const map: DrawnMap = { view: view as unknown as MapView, owner, layers: [], features: {} }
  return { map, view }
}

const take = (place: HTMLElement, owner = 'ruth') => takeSpareMap(place, { owner, start: {} })

afterEach(() => {
  // The spare map outlives a test, so this empties it for the next one.
  take(addPlace())
})

test('a hidden screen gets its own map back the way it was', () => {
  const covering = addPlace()
  const other = openMap(covering)
  // Off the page, this map becomes the spare one, because there is none yet.
  covering.remove()
  keepMap(other.map)

  const place = addPlace()
  const { map, view } = openMap(place)
  // This map is still on the page, so it replaces the spare one, which is destroyed.
  keepMap(map)
  expect(take(place)).toBe(map)
  expect(view.jumpTo).not.toHaveBeenCalled()
  expect(other.view.remove).toHaveBeenCalled()
})

test('another driver gets a new map', () => {
  const place = addPlace()
  const { map, view } = openMap(place)
  place.remove()
  keepMap(map)
  // The spare map belongs to 'ruth', so it is destroyed instead of moved.
  expect(take(addPlace(), 'marcus')).toBeUndefined()
  expect(view.remove).toHaveBeenCalled()
})
