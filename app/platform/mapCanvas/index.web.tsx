/*
 * Shows a MapLibre map in the browser, reusing the spare map if the driver has one. When the
 * effect of `open` ends, its signal aborts, which stops a drawing that has not created its map yet
 * or hands the finished map to `keepMap`. Once the map is in the state, two effects bring its
 * features and layers up to date.
 */
import { useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import {
  type DrawnMap,
  drawMap,
  fitMap,
  getArea,
  keepMap,
  showFeatures,
  showLayers,
  takeSpareMap,
} from './drawMap'
import type { MapCanvasProps } from './types'

export function MapCanvas({ ref, layers, features, ...props }: MapCanvasProps) {
  const place = useRef<View>(null)
  const [map, setMap] = useState<DrawnMap>()

  const reportTap = useEffectEvent(props.onTap)
  const reportDrag = useEffectEvent(props.onDrag)
  const reportArea = useEffectEvent(props.onArea)
  const open = useEffectEvent(async (signal: AbortSignal) => {
    const container = place.current as unknown as HTMLElement
    const opened =
      takeSpareMap(container, props) ??
      (await drawMap(container, { layers, features, ...props }, signal))
    if (!opened) return
    // The screen closed while the map was drawn. It is kept, so the work isn't lost.
    if (signal.aborted) {
      keepMap(opened)
      return
    }
    signal.addEventListener('abort', () => keepMap(opened))
    // If the map is visible again in its old place, it adapts to a new size automatically.
    if (opened !== map) fitMap(opened)
    // Fitting the map can move it before anyone listens, so the area is reported separately below.
    opened.listener = { onTap: reportTap, onDrag: reportDrag, onArea: reportArea }
    setMap(opened)
    props.onReady()
    reportArea(getArea(opened))
  })

  useEffect(() => {
    const controller = new AbortController()
    void open(controller.signal)
    return () => controller.abort()
  }, [])

  useEffect(() => {
    if (map) showFeatures(map, features)
  }, [map, features])

  useEffect(() => {
    if (map) showLayers(map, layers)
  }, [map, layers])

  useImperativeHandle(
    ref,
    () => ({
      look({ duration, isSteady, ...camera }) {
        // The identity function as easing gives a constant speed. Otherwise, the library's own
        // easing applies.
        if (duration === 0) map?.view.jumpTo(camera)
        else map?.view.easeTo({ ...camera, duration, ...(isSteady && { easing: share => share }) })
      },
    }),
    [map],
  )

  return <View ref={place} onLayout={() => map && fitMap(map)} style={StyleSheet.absoluteFill} />
}
