import { RouteContext } from 'app/ui/navigation/RouteContext'
import { Colors, plain } from 'app/ui/theme'
import { use, useEffect, useState } from 'react'
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import type { Covered } from './camera'
import { SceneMap, type SceneMapProps } from './SceneMap'

interface NavigationViewProps extends Omit<SceneMapProps, 'covered' | 'isHidden' | 'onFail'> {
  /**
   * What covers the map's edges, in pixels. The truck and the routes are shown in the free part.
   */
  covered?: Covered
  style?: StyleProp<ViewStyle>
}

const free: Covered = {}

/** Shows the navigation engine's map. In the itinerary view, its area stays empty. */
export function NavigationView({ covered = free, style, ...props }: NavigationViewProps) {
  const { sdk, mapViewType } = props
  const isCovered = use(RouteContext)?.isCovered ?? false
  const isItinerary = mapViewType === 'mapViewTypeItinerary'
  const [failure, setFailure] = useState('')
  // The hidden map keeps its view while the itinerary is shown.
  const [mapShown, showMap] = useState(mapViewType)
  if (!isItinerary && mapShown !== mapViewType) showMap(mapViewType)
  useEffect(() => {
    // The map of another screen may have changed the view in the meantime.
    if (!isCovered) sdk.showView(mapViewType)
  }, [sdk, mapViewType, isCovered])

  if (failure) {
    const { top, left, right, bottom } = covered
    const padding = {
      paddingTop: top,
      paddingLeft: left,
      paddingRight: right,
      paddingBottom: bottom,
    }
    return (
      <View style={[style, styles.failure, padding]}>
        {!isItinerary && <Text style={styles.text}>{failure}</Text>}
      </View>
    )
  }
  return (
    <View style={style}>
      <View
        style={[StyleSheet.absoluteFill, isItinerary && styles.hidden]}
        pointerEvents={isItinerary ? 'none' : 'auto'}
      >
        <SceneMap
          {...props}
          mapViewType={mapShown}
          covered={covered}
          isHidden={isCovered || isItinerary}
          onFail={setFailure}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  hidden: { opacity: 0 },
  failure: {
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.backgroundColor,
  },
  text: { ...plain('normalText'), textAlign: 'center', margin: 24 },
})
