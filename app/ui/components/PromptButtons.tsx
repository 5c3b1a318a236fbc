import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, View } from 'react-native'
import { Spacer } from './Spacer'
import { TextButton } from './TextButton'

interface PromptButtonsProps {
  continueText: string
  onContinue: PressAction
  cancelText: string
  /** Without it there is only the other button. */
  onCancel?: PressAction
}

/** The row of buttons below the divider of a prompt. */
export function PromptButtons({
  continueText,
  onContinue,
  cancelText,
  onCancel,
}: PromptButtonsProps) {
  return (
    <>
      <Spacer height={scaleFactor} color={Colors.dividerColor} />
      <View style={styles.row}>
        {onCancel && (
          <View style={styles.button}>
            <TextButton text={cancelText} {...styling} onPress={onCancel} />
          </View>
        )}
        <View style={styles.button}>
          <TextButton text={continueText} {...styling} onPress={onContinue} />
        </View>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  row: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    gap: 4 * scaleFactor,
  },
  button: { flex: 1 },
  text: {
    ...CommonStyles.sansExtrabold,
    color: Colors.goldColor,
    fontSize: Scaling.fontSizes.smallText,
    textAlign: 'center',
  },
})

const styling = { textStyle: styles.text, paddingVertical: 12 * scaleFactor }
