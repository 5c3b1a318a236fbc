import { Colors, CommonStyles, fontSizes } from 'app/ui/theme'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'

/** A spinner over the newest reason that is set. */
export function BusyView({ reasons }: { reasons: readonly string[] }) {
  return (
    <View aria-live="polite" style={styles.content}>
      <ActivityIndicator size="large" color={Colors.goldColor} />
      <Text style={[CommonStyles.sansBold, styles.reason]}>{getNewestReason(reasons)}</Text>
    </View>
  )
}

export function getNewestReason(reasons: readonly string[]) {
  return reasons.findLast(Boolean) ?? ''
}

const styles = StyleSheet.create({
  content: { alignItems: 'center' },
  reason: {
    marginTop: 10,
    textAlign: 'center',
    color: Colors.goldColor,
    fontSize: fontSizes.smallText,
  },
})
