import { TitledBlock } from 'app/ui/components/TitledBlock'
import { CommonStyles, scaleFactor } from 'app/ui/theme'
import type { ReactElement } from 'react'
import { StyleSheet, Text, View } from 'react-native'

interface ShownValueProps {
  title?: string
  value: string | null | undefined
  icon: ReactElement
}

/** Looks like a text field, but is read-only. Long texts get as many lines as they need. */
export const ShownValue = ({ title, value, icon }: ShownValueProps) => (
  <TitledBlock title={title}>
    <View style={[CommonStyles.textInputViewStyle, styles.frame]}>
      <Text style={CommonStyles.textInputTextStyle}>{value}</Text>
      <View style={CommonStyles.iconContainer}>{icon}</View>
    </View>
  </TitledBlock>
)

const styles = StyleSheet.create({
  frame: { height: undefined, minHeight: 48 * scaleFactor },
})
