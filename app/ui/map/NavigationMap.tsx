import { clearRoute, setMapTrackingEnabled } from 'app/actions/mapping'
import { findDriveUnderWay } from 'app/models/tripWorkflow/currentStep'
import type { MapViewType } from 'app/services/navigation/types'
import { Button } from 'app/ui/components/Button'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import { useEffect, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { DestinationSearch, nameDestination } from './DestinationSearch'
import { GuidancePanel, guidancePanelHeight } from './GuidancePanel'
import { MapView } from './MapView'

interface NavigationMapProps {
  searchText: string
  setSearchText: (text: string) => void
  /**
   * The carrier sets the destinations, so there is no search, and the navigation ends
   * automatically.
   */
  tripWorkflowEnabled?: boolean
  /**
   * Left edge of the panel for the next turn, if the parent's controls on the left don't fit below
   * it.
   */
  navPanelOffset?: number
  /** Height of the parent's controls on the left. */
  navPanelClearance?: number
  /** How much the parent covers at the bottom edge, in pixels. */
  coveredBelow?: number
  onItinerary?: PressAction | null
  onExitItinerary?: (view: MapViewType) => unknown
  recenterButtonEnabled?: boolean
  inMotion?: boolean
}

/** Shows the map with a search for a destination or, while navigating, with the next turn. */
export function NavigationMap({
  searchText,
  setSearchText,
  tripWorkflowEnabled = false,
  navPanelOffset,
  navPanelClearance,
  coveredBelow = 0,
  onItinerary = null,
  onExitItinerary,
  recenterButtonEnabled = true,
  inMotion = false,
}: NavigationMapProps) {
  const dispatch = useAppDispatch()
  const mapViewType = useAppSelector(state => state.mapping.mapViewType)
  const orientationMode = useAppSelector(state => state.mapping.orientationMode)
  const isNavigating = useAppSelector(state => state.mapping.isNavigating)
  const isCalculating = useAppSelector(state => state.mapping.isCalculating)
  const isTracking = useAppSelector(state => state.mapping.mapTrackingEnabled)
  // A driver who set off before the first trip arrived can still stop the navigation.
  const isLedByTrip = useAppSelector(
    state => findDriveUnderWay(state.tripWorkflow.activeWorkflow) !== null,
  )
  const routeError = useAppSelector(state => state.mapping.calculateRoutesError)
  const destination = useAppSelector(state => state.mapping.selectedDestination)
  const [height, setHeight] = useState(0)
  const hasOverlays = mapViewType !== 'mapViewTypeItinerary'
  const isBeside =
    navPanelOffset !== undefined &&
    navPanelClearance !== undefined &&
    height - margin - guidancePanelHeight < navPanelClearance

  // After this drive, the driver will search for the next destination, however the drive ends.
  useEffect(() => {
    if (isNavigating) setSearchText('')
  }, [isNavigating, setSearchText])

  return (
    <View style={styles.map} onLayout={event => setHeight(event.nativeEvent.layout.height)}>
      <ErrorModal
        // Trips report errors of their routes on their own screens.
        visible={routeError !== null && !tripWorkflowEnabled}
        errorText={
          routeError === 'unreachable' && destination
            ? `No truck road is known near ${nameDestination(destination)}.`
            : 'There was an error calculating the route. If you are not near a public road, try moving closer to a public road and then try again.'
        }
        onButtonPress={() => dispatch(clearRoute())}
      />
      <MapView
        mapViewType={mapViewType}
        orientationMode={orientationMode}
        showOverlayItems={hasOverlays}
        onExitItinerary={onExitItinerary}
        covered={{
          top: margin + guidancePanelHeight,
          left: navPanelOffset,
          right: 60 * scaleFactor,
          bottom: coveredBelow,
        }}
      />
      {hasOverlays && isNavigating && (
        <View style={[styles.top, isBeside && { left: navPanelOffset }]}>
          <GuidancePanel isNarrow={isBeside} onItinerary={onItinerary} canStop={!isLedByTrip} />
        </View>
      )}
      {hasOverlays && !tripWorkflowEnabled && !isNavigating && (
        <View style={[styles.top, { left: navPanelOffset ?? margin }]}>
          <DestinationSearch
            searchText={searchText}
            setSearchText={setSearchText}
            inMotion={inMotion}
          />
          {isCalculating && <Text style={styles.message}>Calculating...</Text>}
        </View>
      )}
      {hasOverlays && isNavigating && recenterButtonEnabled && !isTracking && (
        <View pointerEvents="box-none" style={styles.recenter}>
          <Button
            text="RE-CENTER NAV"
            width={170 * scaleFactor}
            height={44 * scaleFactor}
            borderRadius={22 * scaleFactor}
            rightIcon={<FontAwesomeIcon name="crosshairs" size={20 * scaleFactor} />}
            onPress={() => dispatch(setMapTrackingEnabled(true))}
          />
        </View>
      )}
    </View>
  )
}

const margin = 10

const styles = StyleSheet.create({
  map: { flex: 1, alignSelf: 'stretch' },
  top: { position: 'absolute', top: margin, left: margin, right: margin },
  message: {
    ...bold('normalText'),
    alignSelf: 'center',
    marginTop: 8 * scaleFactor,
    paddingVertical: 6 * scaleFactor,
    paddingHorizontal: 14 * scaleFactor,
    borderRadius: 8 * scaleFactor,
    overflow: 'hidden',
    backgroundColor: Colors.mapPanelColor,
  },
  recenter: { position: 'absolute', left: 0, right: 0, bottom: 24, alignItems: 'center' },
})
