/*
 * Puts the buttons for voice, colors, view and tracking over the navigation map, and covers the
 * map with the list of turns in the itinerary view. What the buttons show comes from the store or
 * the props, and a press only dispatches an action, so a button changes once the new state has
 * come back. An effect watches the view that the navigation reports and tells the parent when it
 * has replaced the itinerary. Dragging the map turns tracking off, and the lowest button turns it
 * on again.
 */
import {
  setMapMode,
  setMapTrackingEnabled,
  setMapViewType,
  setVoiceMutedState,
} from 'app/actions/mapping'
import { getLogger } from 'app/core/logging'
import type { MapMode, MapOrientation, MapViewType } from 'app/services/navigation/types'
import {
  GpsFixedIcon,
  type IconElement,
  Map2D3DIcon,
  MapModeAutoIcon,
  MapModeDayIcon,
  MapModeNightIcon,
  SoundOffIcon,
  SoundOnIcon,
} from 'app/ui/components/Icons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, scaleFactor } from 'app/ui/theme'
import { type ComponentProps, cloneElement, useEffect, useEffectEvent } from 'react'
import { StyleSheet, View } from 'react-native'
import { NavigationView } from './NavigationView'
import { RouteList } from './RouteList'
import { useNavigationSdk } from './useNavigationSdk'

const logger = getLogger('app.ui.components.MapView')

interface MapViewProps extends Pick<ComponentProps<typeof NavigationView>, 'covered'> {
  /**
   * The parent decides which view is shown. The button for 2D or 3D dispatches the wanted view and
   * relies on the parent to pass it back here.
   */
  mapViewType?: MapViewType
  orientationMode?: MapOrientation
  /** Shows the buttons for voice, colors, view and tracking. */
  showOverlayItems?: boolean
  /** Receives the view that replaces the itinerary. */
  onExitItinerary?: (view: MapViewType) => unknown
}

/**
 * The icon and name describe the current mode, while `next` is what a press sets: auto, day,
 * night, then auto again. The record type demands an entry for a mode that is added to `MapMode`.
 */
const nextModes: Record<MapMode, { next: MapMode; icon: IconElement; name: string }> = {
  mapModeAuto: { next: 'mapModeDay', icon: <MapModeAutoIcon />, name: 'by the sun' },
  mapModeDay: { next: 'mapModeNight', icon: <MapModeDayIcon />, name: 'day' },
  mapModeNight: { next: 'mapModeAuto', icon: <MapModeNightIcon />, name: 'night' },
}

/** Shows the map with its own buttons. */
export function MapView({
  mapViewType = 'mapViewType2DNoWidgets',
  orientationMode = 'mapOrientationNorthUp',
  showOverlayItems = true,
  onExitItinerary,
  covered,
}: MapViewProps) {
  const dispatch = useAppDispatch()
  const sdk = useNavigationSdk()
  const voiceMuted = useAppSelector(state => state.mapping.voiceMuted)
  const mapMode = useAppSelector(state => state.mapping.mapMode)
  const currentNavigationView = useAppSelector(state => state.mapping.currentNavigationView)
  const isItinerary = mapViewType === 'mapViewTypeItinerary'

  // An effect event sees the latest `isItinerary` and `onExitItinerary` without being a
  // dependency. Otherwise a new callback from the parent would run the effect again and report the
  // same view twice.
  const leave = useEffectEvent((view: MapViewType) => {
    if (isItinerary) onExitItinerary?.(view)
  })
  useEffect(() => {
    // Without a reported view, or with an invalid one, there is nothing to which the parent could
    // switch, so the itinerary stays.
    if (!currentNavigationView || currentNavigationView === 'mapViewTypeInvalid') return
    if (currentNavigationView !== 'mapViewTypeItinerary') leave(currentNavigationView)
  }, [currentNavigationView])

  const { next, icon, name } = nextModes[mapMode]
  // Wraps an action into a press handler that waits for it and catches its failure, so a refused
  // command ends up in the log and not as an unhandled rejection. The button keeps showing the
  // state from the store.
  const attempt = (action: () => Promise<unknown>) => async () => {
    try {
      await action()
    } catch (error) {
      logger.info(`the map has refused: ${error}`)
    }
  }
  return (
    <View style={styles.map}>
      <NavigationView
        sdk={sdk}
        mapViewType={mapViewType}
        orientationMode={orientationMode}
        covered={covered}
        onDrag={() => void dispatch(setMapTrackingEnabled(false))}
        style={StyleSheet.absoluteFill}
      />
      {isItinerary && <RouteList sdk={sdk} />}
      {showOverlayItems && (
        <>
          <View style={styles.voice}>
            <MapButton
              label={voiceMuted ? 'Voice: off' : 'Voice: on'}
              icon={voiceMuted ? <SoundOffIcon /> : <SoundOnIcon />}
              onPress={attempt(() => dispatch(setVoiceMutedState(!voiceMuted)))}
            />
          </View>
          <View style={styles.column}>
            <MapButton
              label={`Map colors: ${name}`}
              icon={icon}
              onPress={attempt(() => dispatch(setMapMode(next)))}
            />
            <MapButton
              label="2D or 3D"
              icon={<Map2D3DIcon />}
              onPress={() => {
                // Any view other than the flat one counts as not flat, so a press in
                // `mapViewType3D` leads to 2D.
                const isFlat = mapViewType === 'mapViewType2DNoWidgets'
                dispatch(
                  setMapViewType(isFlat ? 'mapViewType3DNoWidgets' : 'mapViewType2DNoWidgets'),
                )
              }}
            />
            <View style={styles.slot} />
            <MapButton
              label="Follow the truck"
              icon={<GpsFixedIcon />}
              onPress={attempt(() => dispatch(setMapTrackingEnabled(true)))}
            />
          </View>
        </>
      )}
    </View>
  )
}

interface MapButtonProps {
  label: string
  icon: IconElement
  onPress: PressAction
}

/**
 * `cloneElement` copies the icon with its color and size, so the elements shared in `nextModes`
 * stay unchanged.
 */
const MapButton = ({ label, icon, onPress }: MapButtonProps) => (
  <TouchableOpacity aria-label={label} onPress={onPress} style={styles.button}>
    <View style={styles.circle}>
      {cloneElement(icon, { tintColor: Colors.darkGrayColor, width: iconSize, height: iconSize })}
    </View>
  </TouchableOpacity>
)

const diameter = Math.round(40 * scaleFactor)
const iconSize = 18 * scaleFactor
/**
 * The touch area extends 4 beyond the circle on each side, whatever the scale. With a scale factor
 * of 1, the circle is 40 and the target 48.
 */
const touchSize = diameter + 8

/**
 * The column holds three buttons and an empty slot of the same height, so the additional 24 become
 * three gaps of 8 (scaled). With a scale factor of 1, it is 4 * 48 + 24 = 216 high and ends 226
 * above the bottom edge, below the voice button at 310. Changing the number of buttons requires a
 * new height.
 */
const styles = StyleSheet.create({
  map: { flex: 1, alignSelf: 'stretch', backgroundColor: Colors.backgroundColor },
  voice: { position: 'absolute', right: 10, bottom: 10 + 300 * scaleFactor },
  column: {
    position: 'absolute',
    right: 10,
    bottom: 10,
    height: 4 * touchSize + 24 * scaleFactor,
    justifyContent: 'space-between',
  },
  slot: { height: touchSize },
  // A thumb needs a larger target than the circle.
  button: { width: touchSize, height: touchSize, alignItems: 'center', justifyContent: 'center' },
  circle: {
    width: diameter,
    height: diameter,
    borderRadius: diameter / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.pureWhiteColor,
    boxShadow: '0 1px 4px rgba(0,0,0,0.4)',
  },
})
