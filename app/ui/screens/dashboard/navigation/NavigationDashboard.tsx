/*
 * Stacks the map, the hours column, the panels at the bottom and the notices, with a task bar
 * below them. The mapping and carrier state decide which layers appear, and local state holds the
 * search text, the download offer and the measured height of the bottom panels. That height flows
 * from the panels' layout to the map and to the notices, so that both can stay clear of them. In
 * the itinerary view the column and the bottom panels give way to the map. Layers rendered later
 * lie above earlier ones, so their order matters.
 */
import { setMapViewType } from 'app/actions/mapping'
import { isMapUsable } from 'app/reducers/mapping'
import { MovingContext } from 'app/ui/components/Touchables'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import { nameDestination } from 'app/ui/map/DestinationSearch'
import { guidancePanelHeight } from 'app/ui/map/GuidancePanel'
import { NavigationMap } from 'app/ui/map/NavigationMap'
import { attributionHeight } from 'app/ui/map/SceneMap'
import { MapErrorView } from 'app/ui/screens/shared/MapErrorView'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { ArrivalPopup } from './ArrivalPopup'
import { BreakNotice } from './BreakNotice'
import { columnWidth, HosColumn, useColumnHeight } from './HosColumn'
import { MapDownload, MapDownloadProgress } from './MapDownload'
import { RestCounters } from './RestCounters'
import { RouteLimitsNotice } from './RouteLimitsNotice'
import { RoutePreview } from './RoutePreview'
import { TaskBar } from './TaskBar'
import { TripPopup, type TripPopupProps } from './TripPopup'
import { TripRouteNotice } from './TripRouteNotice'

/**
 * mapShown is left out because the dashboard works it out from the mapping state and passes it to
 * TripPopup itself.
 */
interface NavigationDashboardProps extends Omit<TripPopupProps, 'mapShown'> {
  /** True if the window has room for the messaging button. */
  canShowMessagingButton: boolean
  onShowMenu: () => unknown
  /**
   * Receives whether the map was usable at the moment of the press.
   */
  onLog: (mapShown: boolean) => unknown
  onDevice: () => unknown
  onDutyStatus: () => unknown
  onMessaging: () => unknown
  onItinerary: (destinationName: string) => unknown
  onRoutingParams: () => unknown
}

/** Shows the dashboard for carriers with navigation or trips: the map, and the hours left on it. */
export function NavigationDashboard({
  canShowMessagingButton,
  onShowMenu,
  onLog,
  onDevice,
  onDutyStatus,
  onMessaging,
  onItinerary,
  onRoutingParams,
  onTrip,
  ...taskExits
}: NavigationDashboardProps) {
  // Passed to the task bar. MapArea calls the same hook for itself.
  const inMotion = useIsMoving()
  const hasTrips = useAppSelector(state => state.carrier?.isTripWorkflowEnabled ?? false)
  const isNavigating = useAppSelector(state => state.mapping.isNavigating)
  const lacksMaps = useAppSelector(state => state.mapping.isMapDownloadNeeded)
  const hasMessaging = useAppSelector(state => state.carrier?.isMessagingEnabled ?? false)
  // Decides between the map and the MissingMap cover, so one of the two is present at any time.
  const mapShown = useAppSelector(({ mapping }) => isMapUsable(mapping))
  // The view type alone isn't enough. If the map becomes unusable while the itinerary is selected,
  // this turns false, and the column and the bottom panels return.
  const isItinerary = useAppSelector(
    ({ mapping }) => mapping.mapViewType === 'mapViewTypeItinerary' && mapShown,
  )
  // A route is selected but guidance hasn't started. The route preview then takes the place of the
  // rest counters.
  const isChoosing = useAppSelector(
    ({ mapping }) => mapping.selectedRoute !== null && !mapping.isNavigating,
  )
  // Read for the initial search text. Later changes of the destination don't alter the text,
  // because useState ignores its argument after the first render.
  const destination = useAppSelector(state => state.mapping.selectedDestination)
  // Rotating the phone or opening another screen may have closed this one and cleared its text.
  const [searchText, setSearchText] = useState(destination ? nameDestination(destination) : '')
  // Distance from the bottom of the map area to the top edge of the bottom panels. It is 0 until
  // the first layout. A panel 120 high makes it 120 plus lowerMargin, since the panel itself sits
  // that far up.
  const [coveredBelow, setCoveredBelow] = useState(0)
  // The offer starts open, but MapDownload shows it just when maps are needed and no download is
  // running. The task bar can open it again after the driver has closed it.
  const [isDownloadOffered, offerDownload] = useState(true)
  const closeOffer = () => offerDownload(false)

  // The wrappers with box-none don't catch touches themselves, so presses between their children
  // reach the map. The notices start lower during guidance to clear the turn panel, and near the
  // top if there are trips or no map. MapDownloadProgress and the two notices after it are told
  // that the truck isn't moving, while TripPopup sits outside that override and gets the
  // surrounding value.
  return (
    <View style={CommonStyles.container}>
      <MapDownload isOffered={isDownloadOffered} onClose={closeOffer} />
      <View style={styles.map}>
        {mapShown && (
          <MapArea
            searchText={searchText}
            setSearchText={setSearchText}
            coveredBelow={coveredBelow}
          />
        )}
        {!isItinerary && (
          <>
            {/* On a small phone, notifications can leave too little room for the column. */}
            <ScrollView
              style={styles.column}
              contentContainerStyle={styles.columnContent}
              showsVerticalScrollIndicator={false}
            >
              <HosColumn
                hasMessaging={hasMessaging && canShowMessagingButton}
                onShowMenu={onShowMenu}
                onLog={() => onLog(mapShown)}
                onDevice={onDevice}
                onMessaging={onMessaging}
              />
            </ScrollView>
            <View
              pointerEvents="box-none"
              onLayout={({ nativeEvent }) =>
                setCoveredBelow(nativeEvent.layout.height + lowerMargin)
              }
              style={styles.below}
            >
              {hasTrips && !lacksMaps && <ArrivalPopup />}
              {isChoosing ? (
                <RoutePreview onItinerary={onItinerary} />
              ) : (
                <RestCounters onDutyStatus={onDutyStatus} />
              )}
            </View>
          </>
        )}
        <View
          pointerEvents="box-none"
          style={[
            styles.notices,
            { bottom: coveredBelow },
            isNavigating ? styles.belowTurn : (hasTrips || !mapShown) && styles.top,
          ]}
        >
          <MovingContext value={false}>
            <MapDownloadProgress onClosePrompt={closeOffer} />
            <BreakNotice />
            {/* The notice would hide the next turns. */}
            {!isItinerary && <RouteLimitsNotice />}
          </MovingContext>
          {hasTrips && !lacksMaps && !isItinerary && (
            <TripPopup {...taskExits} mapShown={mapShown} onTrip={onTrip} />
          )}
          {!mapShown && (
            <View style={styles.beside}>
              <MissingMap />
            </View>
          )}
        </View>
        {hasTrips && <TripRouteNotice />}
      </View>
      <TaskBar
        inMotion={inMotion}
        isItinerary={isItinerary}
        onTrip={onTrip}
        onDownload={() => offerDownload(true)}
        onRoutingParams={onRoutingParams}
        onCancel={() => setSearchText('')}
      />
    </View>
  )
}

/**
 * These belong to the dashboard rather than to MapArea, which is unmounted whenever the map
 * becomes unusable. The search text therefore survives until the map returns.
 */
interface MapAreaProps {
  searchText: string
  setSearchText: (text: string) => void
  coveredBelow: number
}

/**
 * Connects the map to the store and tells it how much room the column takes. The offset equals the
 * left edge of the bottom panels: the column's width with a padding of 8 on both sides. While the
 * truck moves, onItinerary is null, so the map gets no way to open the itinerary, but it can still
 * leave it. The cover is rendered after the map in order to lie on top of it.
 */
function MapArea(props: MapAreaProps) {
  const dispatch = useAppDispatch()
  const inMotion = useIsMoving()
  const columnHeight = useColumnHeight()
  const isHidden = useAppSelector(state => state.mapping.hideMapView)
  const hasTrips = useAppSelector(state => state.carrier?.isTripWorkflowEnabled ?? false)
  return (
    // Keep the map's controls enabled while driving.
    <MovingContext value={false}>
      <NavigationMap
        {...props}
        tripWorkflowEnabled={hasTrips}
        navPanelOffset={8 + columnWidth + 8}
        navPanelClearance={columnHeight + 10}
        onItinerary={inMotion ? null : () => dispatch(setMapViewType('mapViewTypeItinerary'))}
        onExitItinerary={view => dispatch(setMapViewType(view))}
        recenterButtonEnabled={false}
        inMotion={inMotion}
      />
      {isHidden && <Cover text="Loading map..." />}
    </MovingContext>
  )
}

/** Shows why there is no map. */
function MissingMap() {
  // The checks go from the most specific to the least. An error wins even if maps are also
  // missing, and without either of them the map is taken to be still loading.
  const hasError = useAppSelector(state => state.mapping.hasError !== null)
  const isNeeded = useAppSelector(state => state.mapping.isMapDownloadNeeded)
  const isDownloading = useAppSelector(state => state.mapping.mapDownloadState === 'inProgress')
  if (hasError) return <MapErrorView />
  if (!isNeeded) return <Cover text="Loading map..." />
  return <Cover text={isDownloading ? '' : 'No map data\nDownload required'} />
}

const Cover = ({ text }: { text: string }) => (
  <View style={styles.cover}>
    <Text style={screenStyles.centeredText}>{text}</Text>
  </View>
)

/** Leaves room for the map's credits below the buttons. */
const lowerMargin = attributionHeight + 4

/**
 * The left edge in "below" has to match navPanelOffset in MapArea. The styles "belowTurn" and
 * "top" replace just the top of "notices", which works because they come later in the style array.
 */
const styles = StyleSheet.create({
  map: { flex: 1 },
  cover: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.backgroundColor,
  },
  beside: { flex: 1 },
  column: { position: 'absolute', left: 0, bottom: 0, maxHeight: '100%' },
  columnContent: { padding: 8 },
  below: {
    position: 'absolute',
    left: 8 + columnWidth + 8,
    right: 60 * scaleFactor,
    bottom: lowerMargin,
    alignItems: 'center',
    gap: 6 * scaleFactor,
  },
  notices: {
    position: 'absolute',
    top: 60 * scaleFactor,
    left: 80 * scaleFactor,
    right: 10 * scaleFactor,
    gap: 8 * scaleFactor,
  },
  belowTurn: { top: 18 + guidancePanelHeight },
  /** Uses the place of the search field if there is none. */
  top: { top: 10 * scaleFactor },
})
