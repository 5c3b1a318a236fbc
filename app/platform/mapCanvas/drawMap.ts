import type { GeoJSONSource, Map as MapView } from 'maplibre-gl'
import type { ImageURISource } from 'react-native'
import { fonts } from '../fonts'
import { type MapArea, type MapCanvasProps, type MapFeatures, type MapLayer, reach } from './types'

export interface DrawnMap extends Pick<MapCanvasProps, 'owner' | 'layers' | 'features'> {
  view: MapView
  /** Callbacks of the screen that has the map. */
  listener?: Pick<MapCanvasProps, 'onTap' | 'onDrag' | 'onArea'>
}

interface Bundler {
  unstable_resolveWorker(file: string): string
}

/**
 * The highest zoom for which tiles are created. A closer map enlarges these tiles, which are exact
 * enough. This way, there are fewer of them.
 */
const tileZoom = 10
/**
 * How many invisible tiles each source keeps. Otherwise, tiles behind the truck would accumulate
 * for hours.
 */
const keptTiles = 4
/** How long the map's worker can fetch the text of a source, in ms. */
const textMs = 60_000
/** Pictures are drawn at this many times their size on screen, so that they stay sharp. */
const sharpness = 2

/**
 * The page freezes while a map is created or destroyed. So the latest map is kept for the next
 * screen that shows one.
 */
let spare: DrawnMap | undefined

export function keepMap(map: DrawnMap) {
  const { view } = map
  map.listener = undefined
  const container = view.getContainer()
  if (container.isConnected) {
    // A hidden screen keeps its map in place, the way it was.
    spare?.view.remove()
  } else if (spare) {
    view.remove()
    return
  } else {
    view.stop()
    container.remove()
  }
  spare = map
}

export function takeSpareMap(
  place: HTMLElement,
  { owner, start }: Pick<MapCanvasProps, 'owner' | 'start'>,
) {
  const map = spare
  spare = undefined
  if (!map || map.owner !== owner) {
    map?.view.remove()
    return undefined
  }
  const container = map.view.getContainer()
  if (container.parentElement !== place) {
    place.append(container)
    map.view.jumpTo(start)
  }
  return map
}

export function fitMap({ view }: DrawnMap) {
  const { clientWidth, clientHeight } = view.getContainer()
  const { width, height } = view.transform
  // Resizing recreates the canvas, even if its size hasn't changed.
  if (clientWidth !== width || clientHeight !== height) view.resize()
}

/** Creates a map. Returns undefined if it can't be drawn, or if no screen needs it anymore. */
export async function drawMap(
  place: HTMLElement,
  { owner, layers, features, images, font, start, maxZoom, tapSource, onFail }: MapCanvasProps,
  signal: AbortSignal,
): Promise<DrawnMap | undefined> {
  // Texts are only drawn once, so their font has to be loaded first.
  const face = fonts.load(font.name, font.file).catch(() => {})
  // The library is a megabyte of code, so everything that the driver is waiting for goes first.
  await untilIdle()
  const library = await loadLibrary().catch(() => null)
  if (!library) {
    onFail("The map couldn't be loaded.")
    return undefined
  }
  await face
  await pause()
  if (signal.aborted) return undefined
  const container = document.createElement('div')
  container.style.cssText = 'position: absolute; inset: 0'
  place.append(container)
  let view: MapView
  try {
    view = new library.Map({
      container,
      style: { version: 8, sources: {}, layers: [] },
      ...start,
      maxZoom,
      maxTileCacheSize: keptTiles,
      validateStyle: false,
      // If names faded in, the whole map would be drawn many times.
      fadeDuration: 0,
      attributionControl: false,
      // Otherwise, a map that is kept outside the page would be resized to 0.
      trackResize: false,
      dragRotate: false,
      touchPitch: false,
      renderWorldCopies: false,
    })
  } catch {
    onFail("This browser can't draw the map: it has no WebGL.")
    return undefined
  }
  view.touchZoomRotate.disableRotation()
  view.keyboard.disableRotation()
  await view.once('style.load')
  for (const [name, picture] of Object.entries(images))
    view.addImage(name, await drawImage(picture as ImageURISource), { pixelRatio: sharpness })
  for (const [id, data] of Object.entries(features))
    view.addSource(id, { type: 'geojson', data: toSource(data), maxzoom: tileZoom })
  for (const layer of layers) {
    await pause()
    // Does the same as `view.addLayer(layer)`, but skips its slow validation. Without `_update`, the
    // next frame fails at a layer that isn't evaluated yet. `_update` is private to the map library: if
    // an update of the library breaks it, call `view.addLayer(layer)` instead.
    view.style.addLayer(layer, undefined, { validate: false })
    view._update(true)
  }

  const map: DrawnMap = { view, owner, layers, features }
  const tapped = layers.filter(layer => 'source' in layer && layer.source === tapSource)
  view.on('click', ({ point: { x, y } }) => {
    const found = view.queryRenderedFeatures(
      [
        [x - reach, y - reach],
        [x + reach, y + reach],
      ],
      { layers: tapped.map(({ id }) => id) },
    )
    if (found[0]) map.listener?.onTap(found[0].properties)
  })
  view.on('movestart', ({ originalEvent }) => {
    if (originalEvent) map.listener?.onDrag()
  })
  view.on('moveend', () => map.listener?.onArea(getArea(map)))
  return map
}

export function getArea({ view }: DrawnMap): MapArea {
  const bounds = view.getBounds()
  const { clientWidth, clientHeight } = view.getContainer()
  return {
    south: bounds.getSouth(),
    west: bounds.getWest(),
    north: bounds.getNorth(),
    east: bounds.getEast(),
    zoom: view.getZoom(),
    center: view.unproject([clientWidth / 2, clientHeight / 2]).toArray(),
    bearing: view.getBearing(),
  }
}

export function showFeatures(map: DrawnMap, features: DrawnMap['features']) {
  for (const [id, data] of Object.entries(features))
    if (data !== map.features[id]) map.view.getSource<GeoJSONSource>(id)?.setData(toSource(data))
  map.features = features
}

/** Returns the features, or an address from which the map's worker fetches them as text. */
function toSource(data: MapFeatures) {
  if (typeof data === 'string' || 'type' in data) return data
  const address = URL.createObjectURL(new Blob([...data]))
  setTimeout(() => URL.revokeObjectURL(address), textMs)
  return address
}

export function showLayers(map: DrawnMap, layers: DrawnMap['layers']) {
  for (const [index, layer] of layers.entries()) repaint(map.view, layer, map.layers[index])
  map.layers = layers
}

async function loadLibrary() {
  // This build of the library has its worker in a separate file, so the page doesn't have to
  // assemble the worker.
  const library = await import('maplibre-gl/dist/maplibre-gl-csp')
  if (!library.getWorkerUrl()) {
    const address = (require as unknown as Bundler).unstable_resolveWorker('./map.worker')
    const worker = await fetch(address)
    if (!worker.ok) throw new Error(`the map's worker is not there: ${worker.status}`)
    // From now on, the map works offline.
    library.setWorkerUrl(URL.createObjectURL(await worker.blob()))
  }
  return library
}

const untilIdle = () =>
  new Promise<unknown>(resolve => {
    // Not every browser reports when it is idle.
    if ('requestIdleCallback' in window) requestIdleCallback(resolve, { timeout: 2000 })
    else setTimeout(resolve, 300)
  })

/** Lets the page respond between two pieces of work. */
const pause = () => new Promise(resolve => setTimeout(resolve))

function repaint(map: MapView, layer: MapLayer, before: MapLayer) {
  if (layer === before) return
  const changes = (part: 'paint' | 'layout') => {
    const last = (before[part] ?? {}) as Record<string, unknown>
    return Object.entries(layer[part] ?? {}).filter(
      ([name, value]) => JSON.stringify(value) !== JSON.stringify(last[name]),
    )
  }
  for (const [name, value] of changes('paint')) map.setPaintProperty(layer.id, name as never, value)
  for (const [name, value] of changes('layout'))
    map.setLayoutProperty(layer.id, name as never, value)
}

async function drawImage({ uri, width = 0, height = 0 }: ImageURISource) {
  const picture = new Image()
  picture.src = uri!
  await picture.decode()
  const canvas = document.createElement('canvas')
  canvas.width = width * sharpness
  canvas.height = height * sharpness
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return context.getImageData(0, 0, canvas.width, canvas.height)
}
