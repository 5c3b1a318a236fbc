/*
 * Shows the license text in a scrollable area above a row with one or two buttons. Visibility
 * belongs to the caller: a press just runs the given callback, and the modal stays open until
 * `visible` changes. Because the component is memoized, callbacks that keep their identity spare
 * it a render when its parent renders.
 */
import { ModalProxy } from 'app/ui/components/Modal'
import { Spacer } from 'app/ui/components/Spacer'
import { TextButton } from 'app/ui/components/TextButton'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, plain, scaleFactor } from 'app/ui/theme'
import { memo } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { navigationEulaText } from './navigationEulaText'

interface EulaModalProps {
  visible: boolean
  onConfirm: PressAction
  /** If missing, there is only the confirm button. */
  onCancel?: PressAction
  confirmButtonText?: string
  /**
   * Has no effect without `onCancel`, since the button isn't rendered then.
   */
  cancelButtonText?: string
}

/** Shows the terms of the navigation and its maps. The caller decides what each answer does. */
export const EulaModal = memo(function EulaModal({
  visible,
  onConfirm,
  onCancel,
  confirmButtonText = 'I AGREE',
  cancelButtonText = 'I DO NOT AGREE',
}: EulaModalProps) {
  return (
    <ModalProxy visible={visible} aria-label="End User License Agreement">
      <ScrollView style={styles.paper} contentContainerStyle={styles.content}>
        <Text style={styles.text}>{navigationEulaText}</Text>
      </ScrollView>
      <Spacer height={4 * scaleFactor} />
      <Spacer height={scaleFactor} color={Colors.dividerColor} />
      <Spacer height={4 * scaleFactor} />
      <View style={styles.buttons}>
        {onCancel && (
          <View style={styles.button}>
            <TextButton {...button(Colors.whiteColor)} text={cancelButtonText} onPress={onCancel} />
          </View>
        )}
        <View style={styles.button}>
          <TextButton {...button()} text={confirmButtonText} onPress={onConfirm} />
        </View>
      </View>
    </ModalProxy>
  )
})

/**
 * The color comes last in the list, so it overrides the shared styles. Without one, the entry is
 * `false`, which React Native ignores.
 */
const button = (color?: string) => ({
  textStyle: [
    CommonStyles.sansExtrabold,
    CommonStyles.errorModalClickableText,
    color !== undefined && { color },
  ],
  paddingVertical: 14 * scaleFactor,
})

/**
 * `flexShrink` makes a long text scroll instead of pushing the buttons out. Each button has `flex:
 * 1`, so two share the row equally and a single one fills it.
 */
const styles = StyleSheet.create({
  paper: { alignSelf: 'stretch', flexShrink: 1, backgroundColor: Colors.whiteColor },
  content: { padding: 12 * scaleFactor },
  text: plain('smallText', Colors.backgroundColor),
  buttons: { alignSelf: 'stretch', flexDirection: 'row' },
  button: { flex: 1 },
})
