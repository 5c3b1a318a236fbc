/*
 * Draws a divider and, below it, a row of text buttons that share the width equally, whatever the
 * length of their texts.
 */
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { StyleSheet, View } from 'react-native'
import { Spacer } from './Spacer'
import { TextButton } from './TextButton'

interface PromptButtonsProps {
  /** From left to right. */
  buttons: readonly { text: string; onPress: PressAction }[]
}

/** The row of buttons below the divider of a prompt. */
export function PromptButtons({ buttons }: PromptButtonsProps) {
  // The text is also the React key, so the buttons of one prompt need different texts.
  return (
    <>
      <Spacer height={scaleFactor} color={Colors.dividerColor} />
      <View style={styles.row}>
        {buttons.map(({ text, onPress }) => (
          <View key={text} style={styles.button}>
            <TextButton
              text={text}
              textStyle={styles.text}
              paddingVertical={14 * scaleFactor}
              onPress={onPress}
            />
          </View>
        ))}
      </View>
    </>
  )
}

/**
 * `flex: 1` on each wrapper gives two buttons half of the row each, after the gap is subtracted.
 */
const styles = StyleSheet.create({
  row: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    gap: 4 * scaleFactor,
  },
  button: { flex: 1 },
  text: { ...CommonStyles.sansExtrabold, ...CommonStyles.errorModalClickableText },
})
