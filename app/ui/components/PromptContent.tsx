import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { Spacer } from './Spacer'
import { TextButton } from './TextButton'

export interface PromptContentProps {
  /** From left to right. */
  buttons: readonly { text: string; onPress?: PressAction }[]
  children: ReactNode
}

/** What a prompt says and its buttons. On a low window the text scrolls, and the buttons stay. */
export function PromptContent({ buttons, children }: PromptContentProps) {
  return (
    <>
      <ScrollView style={styles.body} contentContainerStyle={styles.content}>
        {children}
      </ScrollView>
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

const styles = StyleSheet.create({
  body: { alignSelf: 'stretch', flexGrow: 0 },
  content: { alignItems: 'center', paddingBottom: 20 * scaleFactor },
  row: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    gap: 4 * scaleFactor,
  },
  button: { flex: 1 },
  text: { ...CommonStyles.sansExtrabold, ...CommonStyles.errorModalClickableText },
})
