import type { GeoJSONSource, Map as MapView } from 'maplibre-gl'
import { useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react'
import { type ImageURISource, StyleSheet, View } from 'react-native'
import { fonts } from '../fonts'
import { type MapCanvasProps, type MapLayer, reach } from './types'

interface Bundler {
  unstable_resolveWorker(file: string): string
}

/** Nearer, the same tiles are drawn larger: they are exact enough, and fewer. */
const tileZoom = 7
/** Pictures are drawn at this many times their size. */
const sharpness = 2

export function MapCanvas({ ref, layers, features, ...props }: MapCanvasProps) {
  const place = useRef<View>(null)
  const [map, setMap] = useState<MapView>()
  const drawn = useRef({ layers, features })

  const tellTap = useEffectEvent(props.onTap)
  const tellDrag = useEffectEvent(props.onDrag)
  const create = useEffectEvent(async (signal: AbortSignal) => {
    const { images, font, start, maxZoom, tapSource, onReady, onFail } = props
    // Texts are drawn once, so their face has to be there first.
    const face = fonts.load(font.name, font.file).catch(() => {})
    // A megabyte of script: what the driver waits for goes first.
    await untilIdle()
    const library = await loadLibrary().catch(() => null)
    if (!library) {
      onFail("The map couldn't be loaded.")
      return
    }
    await face
    await pause()
    if (signal.aborted) return
    let view: MapView
    try {
      view = new library.Map({
        container: place.current as unknown as HTMLElement,
        style: { version: 8, sources: {}, layers: [] },
        ...start,
        maxZoom,
        validateStyle: false,
        // Names that fade in would have the whole map drawn many times.
        fadeDuration: 0,
        attributionControl: false,
        dragRotate: false,
        touchPitch: false,
        renderWorldCopies: false,
      })
    } catch {
      onFail("This browser can't draw the map: it has no WebGL.")
      return
    }
    signal.addEventListener('abort', () => view.remove())
    view.touchZoomRotate.disableRotation()
    view.keyboard.disableRotation()
    await view.once('style.load')
    if (signal.aborted) return
    for (const [name, picture] of Object.entries(images)) {
      const image = await drawImage(picture as ImageURISource)
      if (signal.aborted) return
      view.addImage(name, image, { pixelRatio: sharpness })
    }
    for (const [id, data] of Object.entries(features))
      view.addSource(id, { type: 'geojson', data, maxzoom: tileZoom })
    for (const layer of layers) {
      await pause()
      if (signal.aborted) return
      view.style.addLayer(layer, undefined, { validate: false })
      // Else the next picture fails at a layer that isn't worked out yet.
      view._update(true)
    }
    drawn.current = { layers, features }

    const tapped = layers.filter(layer => 'source' in layer && layer.source === tapSource)
    view.on('click', ({ point: { x, y } }) => {
      const found = view.queryRenderedFeatures(
        [
          [x - reach, y - reach],
          [x + reach, y + reach],
        ],
        { layers: tapped.map(({ id }) => id) },
      )
      if (found[0]) tellTap(found[0].properties)
    })
    view.on('movestart', ({ originalEvent }) => {
      if (originalEvent) tellDrag()
    })
    setMap(view)
    onReady()
  })

  useEffect(() => {
    const controller = new AbortController()
    void create(controller.signal)
    return () => controller.abort()
  }, [])

  useEffect(() => {
    if (!map) return
    for (const [id, data] of Object.entries(features))
      if (data !== drawn.current.features[id]) map.getSource<GeoJSONSource>(id)?.setData(data)
    drawn.current.features = features
  }, [map, features])

  useEffect(() => {
    if (!map) return
    for (const [index, layer] of layers.entries()) repaint(map, layer, drawn.current.layers[index]!)
    drawn.current.layers = layers
  }, [map, layers])

  useImperativeHandle(
    ref,
    () => ({
      look({ duration, isSteady, ...camera }) {
        if (duration === 0) map?.jumpTo(camera)
        else map?.easeTo({ ...camera, duration, ...(isSteady && { easing: share => share }) })
      },
    }),
    [map],
  )

  return <View ref={place} style={StyleSheet.absoluteFill} />
}

async function loadLibrary() {
  // This build's worker is a file of its own, which the page needn't put together.
  const library = await import('maplibre-gl/dist/maplibre-gl-csp')
  if (!library.getWorkerUrl()) {
    const address = (require as unknown as Bundler).unstable_resolveWorker('./map.worker')
    const worker = await fetch(address)
    if (!worker.ok) throw new Error(`the map's worker is not there: ${worker.status}`)
    // From now on the map needs no network.
    library.setWorkerUrl(URL.createObjectURL(await worker.blob()))
  }
  return library
}

const untilIdle = () =>
  new Promise<unknown>(resolve => {
    // Not every browser tells.
    if ('requestIdleCallback' in window) requestIdleCallback(resolve, { timeout: 2000 })
    else setTimeout(resolve, 300)
  })

/** Lets the page go on between two pieces of work. */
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
