/*
 * Draws the content of the busy overlay: a spinner, one reason and, if the work can be cancelled,
 * a button. The rule that picks the reason is exported, so the overlay's label for screen readers
 * matches the visible text.
 */
import { Colors, CommonStyles, fontSizes, scaleFactor } from 'app/ui/theme'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { TextButton } from './TextButton'

interface BusyViewProps {
  reasons: readonly string[]
  onCancel?: () => unknown
}

/** Shows a spinner above the newest reason that isn't empty. */
export function BusyView({ reasons, onCancel }: BusyViewProps) {
  return (
    <View aria-live="polite" style={styles.content}>
      <ActivityIndicator size="large" color={Colors.goldColor} />
      <Text style={[CommonStyles.sansBold, styles.reason]}>{getNewestReason(reasons)}</Text>
      {onCancel && (
        <TextButton
          text="CANCEL"
          textStyle={[CommonStyles.sansExtrabold, CommonStyles.errorModalClickableText]}
          paddingVertical={14 * scaleFactor}
          onPress={onCancel}
        />
      )}
    </View>
  )
}

/**
 * Takes the last entry as the newest. For ['Saving', 'Sending', ''] it returns 'Sending'; an empty
 * list gives ''.
 */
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
