/*
 * Covers the map with the turns of the chosen route, read live from the engine's scene. The
 * button, the back action and the start of a drive all leave through `sdk.leaveItinerary`; this
 * view doesn't close itself.
 */
import { describeRoute } from 'app/services/navigation/describeRoute'
import type { NavigationSdk } from 'app/services/navigation/types'
import { Button } from 'app/ui/components/Button'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import { useBackAction } from 'app/ui/navigation/RouteContext'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useEffect, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { ManeuverList } from './ManeuverList'

/** Shows the turns of the current route instead of the map. */
export function RouteList({ sdk }: { sdk: NavigationSdk }) {
  // Returns the route object from the scene itself, not a copy: `useSyncExternalStore` compares
  // results by identity and would render endlessly with a new object each time. Without a chosen
  // route it's undefined, and the list is empty.
  const getRoute = () => {
    const { routes, chosenRouteId } = sdk.scene.get()
    return routes.find(({ id }) => id === chosenRouteId)
  }
  const route = useSyncExternalStore(sdk.scene.subscribe, getRoute)
  const leave = () => sdk.leaveItinerary()
  useBackAction(leave)
  // While driving, the driver needs to see the next turn and the hours left.
  const isMoving = useIsMoving()
  // This also runs on mounting, so an itinerary opened while driving is left at once.
  useEffect(() => {
    if (isMoving) sdk.leaveItinerary()
  }, [sdk, isMoving])
  return (
    <View style={styles.area}>
      <ManeuverList maneuvers={route ? describeRoute(route).maneuvers : []} />
      <View style={styles.button}>
        <Button text="BACK TO MAP" height={48 * scaleFactor} onPress={leave} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  area: { ...StyleSheet.absoluteFill, backgroundColor: Colors.backgroundColor },
  button: { alignItems: 'center', padding: 10 * scaleFactor },
})
