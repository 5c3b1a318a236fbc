/*
 * Offers the alternate routes as a row of radio buttons above a warning and a link to the
 * itinerary. A press goes to the navigation SDK and not to the store, and the highlight follows
 * the selected route in the mapping state. The component therefore keeps no choice of its own, and
 * a press shows once that state has changed.
 */
import { formatDistance, formatTravelTime } from 'app/core/formatTravel'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { useAppSelector } from 'app/ui/hooks/store'
import { nameDestination } from 'app/ui/map/DestinationSearch'
import { useNavigationSdk } from 'app/ui/map/useNavigationSdk'
import { bold, Colors, plain, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

interface RoutePreviewProps {
  /**
   * Gets the name of the selected destination, which the Itinerary screen prefers over its own
   * search result.
   */
  onItinerary: (destinationName: string) => unknown
}

/** Lets the driver choose a route from the map, and warns about limits that it doesn't consider. */
export function RoutePreview({ onItinerary }: RoutePreviewProps) {
  const sdk = useNavigationSdk()
  const routes = useAppSelector(state => state.mapping.alternateRoutes)
  const chosen = useAppSelector(state => state.mapping.selectedRoute)
  const destination = useAppSelector(state => state.mapping.selectedDestination)
  // Routes are numbered from 1 in their labels, so the route at index 0 is read as "Route 1" with
  // its time and distance. They have equal flex, so three routes get a third of the row each, less
  // the gaps.
  return (
    <View style={styles.card}>
      <View role="radiogroup" aria-label="Routes" style={styles.routes}>
        {routes.map((route, index) => {
          // Formatted once, because both the label for screen readers and the visible texts use
          // them.
          const [time, distance] = [
            formatTravelTime(route.travelTime),
            formatDistance(route.length),
          ]
          // Compares object identity, not ids. The selected route has to be the very object from
          // the list of alternates, as an equal copy would leave each button unchecked.
          const isChosen = route === chosen
          return (
            <TouchableOpacity
              key={route.id}
              role="radio"
              aria-checked={isChosen}
              aria-label={`Route ${index + 1}: ${time}, ${distance}`}
              onPress={() => sdk.tapRoute(route.id)}
              style={[styles.route, isChosen && styles.chosen]}
            >
              <Text
                maxFontSizeMultiplier={largestText}
                style={[styles.time, isChosen && styles.chosenText]}
              >
                {time}
              </Text>
              <Text
                maxFontSizeMultiplier={largestText}
                style={[styles.distance, isChosen && styles.chosenText]}
              >
                {distance}
              </Text>
            </TouchableOpacity>
          )
        })}
      </View>
      <Text maxFontSizeMultiplier={largestText} style={styles.warning}>
        Bridge heights, weight limits and closures are not known. Watch the signs.
      </Text>
      <TouchableOpacity
        onPress={() => onItinerary(destination ? nameDestination(destination) : '')}
        style={styles.link}
      >
        <Text maxFontSizeMultiplier={largestText} style={styles.linkText}>
          ROUTE INFO
        </Text>
      </TouchableOpacity>
    </View>
  )
}

/** The largest text scale. The routes are next to each other, so larger texts wouldn't fit. */
const largestText = 1.1

/**
 * The chosen styles come second in their arrays, so they override the plain background and text
 * color. The card has no bottom padding because the link, 44 units high with centered text,
 * already leaves space there.
 */
const styles = StyleSheet.create({
  card: {
    alignSelf: 'stretch',
    alignItems: 'center',
    gap: 4 * scaleFactor,
    padding: 6 * scaleFactor,
    paddingBottom: 0,
    borderRadius: 8 * scaleFactor,
    backgroundColor: Colors.mapPanelColor,
  },
  routes: { alignSelf: 'stretch', flexDirection: 'row', gap: 4 * scaleFactor },
  route: {
    flex: 1,
    minHeight: 48 * scaleFactor,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 6 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
  },
  chosen: { backgroundColor: Colors.goldColor },
  time: bold('smallText'),
  distance: plain('smallerText'),
  chosenText: { color: Colors.textColor },
  warning: { ...semibold('smallerText', Colors.yellowColor), textAlign: 'center' },
  link: {
    alignSelf: 'stretch',
    height: 44 * scaleFactor,
    alignItems: 'center',
    justifyContent: 'center',
  },
  linkText: bold('smallText', Colors.goldColor),
})
