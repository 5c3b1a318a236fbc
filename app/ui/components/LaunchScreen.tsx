/*
 * Centers the logo on a colored area that reaches 50 beyond both sides of its parent.
 */
import { Colors } from 'app/ui/theme'
import { Image, StyleSheet, View } from 'react-native'
import { Images } from './Images'

/** Shown until the app has started. */
export function LaunchScreen() {
  return (
    <View style={styles.screen}>
      <Image source={Images.LaunchLogo} />
    </View>
  )
}

/**
 * `left` and `right` must follow the spread, or its zeros would win.
 */
const styles = StyleSheet.create({
  screen: {
    ...StyleSheet.absoluteFill,
    left: -50,
    right: -50,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.goldColor,
  },
})
