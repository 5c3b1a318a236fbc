/*
 * Draws a screen with a map on top and a list of maneuvers below it. Everything about the route
 * comes from the mapping state: the selected route supplies the start, the travel time, the
 * distance and the maneuvers, while the first search result can supply the destination's name. The
 * summary panel floats over the map, and its assumed height is passed to the map as covered space.
 * Nothing here changes the state, and leaving the screen goes through the back button's callback.
 */
import type { DashboardRoutes } from 'app/actions/ui/routes'
import { formatDistance, formatTravelTime } from 'app/core/formatTravel'
import { backButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { Spacer } from 'app/ui/components/Spacer'
import { useMainViewDimensions } from 'app/ui/hooks/dimensions'
import { useAppSelector } from 'app/ui/hooks/store'
import { nameDestination } from 'app/ui/map/DestinationSearch'
import { ManeuverList } from 'app/ui/map/ManeuverList'
import { MapView } from 'app/ui/map/MapView'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { bold, Colors, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

interface ItineraryProps extends RouteParams<DashboardRoutes, 'Itinerary'> {
  onBack: () => unknown
}

/** Shows the selected route, turn by turn. */
export function Itinerary({ destinationName, onBack }: ItineraryProps) {
  const { width, height } = useMainViewDimensions()
  const isReady = useAppSelector(state => state.mapping.isReady)
  // The route may be absent, so each use below allows for null: the time is left out, the maneuver
  // list is empty, and the start reads "current location". That last text also replaces an empty
  // road name, because it is chosen with || and not with ??.
  const route = useAppSelector(state => state.mapping.selectedRoute)
  const found = useAppSelector(state => state.mapping.searchResults[0])
  // The name handed over by the previous screen wins. Just a null or undefined name falls back to
  // the first search result.
  const destination = destinationName ?? (found ? nameDestination(found) : '')
  // The map keeps a 16:9 shape until that would take more than half of the height. At 800 by 400
  // the shape asks for 450, so the map gets 200, and at 400 by 800 it gets 225.
  return (
    <Screen header={{ left: backButton(onBack), title: 'ROUTE INFO' }}>
      <View style={[styles.map, { height: Math.min((width * 9) / 16, height / 2) }]}>
        {isReady ? (
          <MapView covered={{ top: summaryHeight }} showOverlayItems={false} />
        ) : (
          <Text style={screenStyles.centeredText}>Loading map...</Text>
        )}
        <View style={styles.summary}>
          <Place
            color={Colors.greenColor}
            text={route?.maneuvers[0]?.nextRoadName || 'current location'}
          />
          <Place color={Colors.redColor} text={destination.replace(/, United States$/, '')} />
          <Spacer height={scaleFactor} color={Colors.dividerColor} />
          <View style={styles.values}>
            <Text style={styles.time}>{route && formatTravelTime(route.travelTime)}</Text>
            <Text style={styles.distance}>{formatDistance(route?.length)}</Text>
          </View>
        </View>
      </View>
      <ManeuverList maneuvers={route?.maneuvers ?? []} />
    </Screen>
  )
}

const Place = ({ color, text }: { color: string; text: string }) => (
  <View style={styles.place}>
    <View style={[styles.dot, { backgroundColor: color }]} />
    <Text numberOfLines={1} style={styles.name}>
      {text}
    </Text>
  </View>
)

/**
 * The panel's real height follows from its content, so this estimate has to be adjusted by hand if
 * rows or font sizes change.
 */
const summaryHeight = 100 * scaleFactor

const styles = StyleSheet.create({
  map: { justifyContent: 'center' },
  summary: {
    position: 'absolute',
    top: 10 * scaleFactor,
    alignSelf: 'center',
    width: 320 * scaleFactor,
    gap: 4 * scaleFactor,
    padding: 8 * scaleFactor,
    borderRadius: 8 * scaleFactor,
    backgroundColor: Colors.mapPanelColor,
  },
  place: { flexDirection: 'row', alignItems: 'center', gap: 8 * scaleFactor },
  dot: { width: 8 * scaleFactor, height: 8 * scaleFactor, borderRadius: 4 * scaleFactor },
  name: { ...semibold('normalText'), flex: 1 },
  values: { flexDirection: 'row', justifyContent: 'space-between' },
  time: bold('largeText', Colors.greenColor),
  distance: bold('largeText'),
})
