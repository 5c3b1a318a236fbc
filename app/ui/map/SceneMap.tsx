/*
 * Turns the navigation engine's scene into the features, layers and camera position of a map
 * canvas. Scene changes arrive through `useScene`, and memoized steps recompute only what depends
 * on the changed parts. Taps and drags go back to the engine, whose scene then changes in turn.
 * Each area that the canvas reports is also used to load the roads and towns around it. The canvas
 * gets its first position as `start`; later movements go through its ref with `useLook`, once it
 * is ready.
 */
import { MapCanvas } from 'app/platform/mapCanvas'
import type { MapArea, MapCanvasHandle } from 'app/platform/mapCanvas/types'
import type { MapOrientation, MapViewType, NavigationSdk } from 'app/services/navigation/types'
import { useAppSelector } from 'app/ui/hooks/store'
import { useComponentSize } from 'app/ui/hooks/useComponentSize'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import { CommonStyles, Scaling } from 'app/ui/theme'
import { firstFonts } from 'app/ui/theme/fontFiles'
import { useCallback, useMemo, useRef, useState, useSyncExternalStore } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { type Covered, frameRoutes, getLook, getStart, maxZoom } from './camera'
import { getColors } from './colors'
import { describeMarks, describeRoutes, describeTruck } from './features'
import { createLayers, labelFont, mapImages } from './layers'
import { useLand } from './useLand'
import { useLook } from './useLook'
import { useSurroundings } from './useSurroundings'

export interface SceneMapProps {
  sdk: NavigationSdk
  mapViewType: MapViewType
  orientationMode: MapOrientation
  covered: Covered
  /** True if the map isn't visible. It isn't updated then. */
  isHidden: boolean
  onDrag?: () => void
  /**
   * Called with a reason if the land or the canvas fails. `NavigationView` then shows the reason
   * instead of the map.
   */
  onFail: (reason: string) => void
}

/**
 * Defined outside the component so that the canvas gets the same object on every render.
 */
const font = { name: labelFont, file: firstFonts['OpenSans-SemiBold'] }

/** Height of the credits for the map data at the bottom edge. */
export const attributionHeight = 14

/** Shows the navigation engine's scene as a map. */
export function SceneMap({ sdk, isHidden, covered, onDrag, onFail, ...view }: SceneMapProps) {
  const { mapViewType, orientationMode } = view
  const isMoving = useIsMoving()
  const owner = useAppSelector(state => state.user?.remoteId ?? null)
  // Parents may pass a new `covered` object on each render. The memo for the look depends on the
  // four numbers instead, so equal edges don't lead to a new look.
  const { top, left, right, bottom } = covered
  const scene = useScene(sdk, isHidden)
  const { routes, chosenRouteId, isGuiding, turn, markers, truck, isTruckHidden, camera } = scene
  const [size, onLayout] = useComponentSize()
  const [isReady, setReady] = useState(false)
  const land = useLand(onFail)
  const { roads, towns, isLoading, show } = useSurroundings(sdk)
  const canvas = useRef<MapCanvasHandle>(null)
  // An iPhone destroys a hidden map. The new one starts with the area to which the driver had moved
  // the map.
  const [dragged, setDragged] = useState<MapArea | null>(null)
  // Setting the state while rendering makes React render again before it draws the children, so no
  // canvas starts with an outdated area. The check for `dragged` ends the repetition.
  if (dragged && camera !== 'free') setDragged(null)

  // Memoized separately, so that a moving truck only renews its own feature while the routes and
  // marks keep their identity.
  const features = {
    routes: useMemo(
      () => describeRoutes({ routes, chosenRouteId, isGuiding }),
      [routes, chosenRouteId, isGuiding],
    ),
    marks: useMemo(
      () => describeMarks({ routes, chosenRouteId, markers, turn }),
      [routes, chosenRouteId, markers, turn],
    ),
    truck: useMemo(() => describeTruck({ truck, isTruckHidden }), [truck, isTruckHidden]),
  }
  const routesFrame = useMemo(() => frameRoutes(routes), [routes])
  const layers = useMemo(() => createLayers(scene.isNight), [scene.isNight])
  const colors = getColors(scene.isNight)
  // Stays empty until the size is measured, and the canvas waits for it. With a free camera the
  // look has no center, so the canvas gets its start from `getStart` instead.
  const look = useMemo(() => {
    const covered = { top, left, right, bottom }
    return size && getLook({ camera, truck, turn, mapViewType, orientationMode, size, covered })
  }, [camera, truck, turn, mapViewType, orientationMode, size, top, left, right, bottom])
  // Without a look there is nothing to apply, so no movement is requested before the canvas has
  // reported that it's ready.
  useLook(canvas, isReady ? look : undefined)

  return (
    // The map ends in the north, and a tall window shows the area beyond it as water.
    <View style={[StyleSheet.absoluteFill, { backgroundColor: colors.water }]} onLayout={onLayout}>
      {size && look && land !== '' && (
        <MapCanvas
          ref={canvas}
          owner={owner}
          layers={layers}
          features={{ land, roads, towns, ...features }}
          images={mapImages}
          font={font}
          start={
            look.center
              ? look
              : getStart({ ...scene, ...view, size, covered }, routesFrame, dragged)
          }
          maxZoom={maxZoom}
          tapSource="routes"
          onTap={({ route }) => !isMoving && sdk.tapRoute(String(route))}
          onDrag={() => {
            sdk.releaseMap()
            onDrag?.()
          }}
          onArea={area => {
            // Asks the store directly, because `camera` dates from the last render and may be
            // older than the drag that released the map. Areas reported while the map follows the
            // truck aren't remembered, as the look determines the position then.
            if (sdk.scene.get().camera === 'free') setDragged(area)
            // Runs for every reported area, so roads and towns also load while the map follows the
            // truck.
            void show(area)
          }}
          onReady={() => setReady(true)}
          onFail={onFail}
        />
      )}
      {isLoading && (
        <View
          pointerEvents="none"
          style={[
            styles.free,
            { paddingTop: top, paddingLeft: left, paddingRight: right, paddingBottom: bottom },
          ]}
        >
          <Text style={[styles.loading, { color: colors.text }]}>Loading the map…</Text>
        </View>
      )}
      <Text
        maxFontSizeMultiplier={1}
        style={[styles.source, { color: colors.text, backgroundColor: colors.land }]}
      >
        © OpenStreetMap contributors
      </Text>
    </View>
  )
}

/**
 * Returns the current scene and renders again when it changes, except while the map is hidden.
 * `get` is passed on without its object, so it must work without `this`, and it must return the
 * same object until something changes.
 */
function useScene({ scene }: NavigationSdk, isHidden: boolean) {
  // React subscribes again whenever this function's identity changes. That is how a change of
  // `isHidden` ends or restarts the subscription.
  const subscribe = useCallback(
    (onChange: () => void) => {
      if (isHidden) return () => {}
      // Subscribing comes before the check for missed changes, so that no change can fall between
      // the two.
      const stop = scene.subscribe(onChange)
      // React doesn't check for changes that the map missed while it was hidden.
      onChange()
      return stop
    },
    [scene, isHidden],
  )
  return useSyncExternalStore(subscribe, scene.get, scene.get)
}

const styles = StyleSheet.create({
  free: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
  loading: {
    ...CommonStyles.sansSemibold,
    textAlign: 'center',
    fontSize: Scaling.fontSizes.normalText,
  },
  source: {
    ...CommonStyles.openSansFont,
    position: 'absolute',
    right: 0,
    bottom: 0,
    height: attributionHeight,
    paddingHorizontal: 4,
    fontSize: 10,
    lineHeight: attributionHeight,
    opacity: 0.85,
  },
})
