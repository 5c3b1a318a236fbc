/*
 * Draws the map with MapLibre's native views. It renders nothing until the font is downloaded,
 * because the style needs the font's local address. After that, features and layers are children
 * of the map and follow the props, while `look` moves the camera through its ref. Taps and
 * movements go back to the screen through the callbacks.
 */
import {
  Camera,
  type CameraRef,
  GeoJSONSource,
  Images,
  Layer,
  type MapRef,
  Map as MapView,
  type PressEvent,
  type ViewState,
} from '@maplibre/maplibre-react-native'
import { Asset } from 'expo-asset'
import { useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react'
import { type NativeSyntheticEvent, StyleSheet } from 'react-native'
import { type MapCanvasProps, type MapFeatures, reach } from './types'

export function MapCanvas({ ref, layers, features, images, font, ...props }: MapCanvasProps) {
  const { start, maxZoom, tapSource, onTap, onDrag, onArea, onReady, onFail } = props
  const map = useRef<MapRef>(null)
  const camera = useRef<CameraRef>(null)
  const [face, setFace] = useState<string>()

  const fail = useEffectEvent(() => onFail("The map couldn't be loaded."))
  useEffect(() => {
    Asset.fromModule(font.file)
      .downloadAsync()
      .then(({ localUri }) => setFace(localUri!), fail)
  }, [font])

  useImperativeHandle(ref, () => ({
    look({ isSteady, ...look }) {
      // Without a camera, so before the font is there, a look is dropped. `onReady` tells the
      // screen when looks take effect.
      void camera.current?.setStop({ ...look, easing: isSteady ? 'linear' : 'ease' })
    },
  }))

  const tap = async ({ nativeEvent: { point } }: NativeSyntheticEvent<PressEvent>) => {
    const [x, y] = point
    const tapped = layers.filter(layer => 'source' in layer && layer.source === tapSource)
    // Searches a square around the finger: for a tap at (100, 200), from (86, 186) to (114, 214).
    const found = await map.current!.queryRenderedFeatures(
      [
        [x - reach, y - reach],
        [x + reach, y + reach],
      ],
      { layers: tapped.map(({ id }) => id) },
    )
    if (found[0]?.properties) onTap(found[0].properties)
  }

  const reportArea = ({ bounds: [west, south, east, north], zoom, center, bearing }: ViewState) =>
    onArea({ south, west, north, east, zoom, center, bearing })
  // A hidden screen has no map, even though loading can still finish there.
  const findArea = async () => {
    // If the map goes away during the call, the error becomes null and nothing is reported.
    const view = await map.current?.getViewState().catch(() => null)
    if (view) reportArea(view)
  }
  const findAreaAgain = useEffectEvent(findArea)
  // At first there is no map yet, so this does nothing. It matters when a hidden screen returns,
  // because React then runs effects again but the style may not load again.
  useEffect(() => void findAreaAgain(), [])

  if (!face) return null
  return (
    <MapView
      ref={map}
      style={StyleSheet.absoluteFill}
      mapStyle={{ version: 8, sources: {}, layers: [], 'font-faces': { [font.name]: face } }}
      attribution={false}
      logo={false}
      compass={false}
      touchRotate={false}
      touchPitch={false}
      onPress={tap}
      onRegionWillChange={({ nativeEvent }) => nativeEvent.userInteraction && onDrag()}
      onRegionDidChange={({ nativeEvent }) => reportArea(nativeEvent)}
      onDidFinishLoadingStyle={() => {
        onReady()
        return findArea()
      }}
      onDidFailLoadingMap={fail}
    >
      <Camera ref={camera} initialViewState={start} maxZoom={maxZoom} />
      <Images
        images={Object.fromEntries(
          Object.entries(images).map(([name, source]) => [name, { source }]),
        )}
      />
      {Object.entries(features).map(([id, data]) => (
        <GeoJSONSource key={id} id={id} data={toSource(data)} maxzoom={maxZoom} />
      ))}
      {layers.map(layer => (
        <Layer key={layer.id} {...layer} />
      ))}
    </MapView>
  )
}

/**
 * Pieces are joined to one text of JSON. The check for a string comes first, because `in` throws
 * on strings.
 */
const toSource = (data: MapFeatures) =>
  typeof data === 'string' || 'type' in data ? data : data.join('')
