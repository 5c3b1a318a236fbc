/*
 * Puts a text and a switch in one row, and lets a press on the text act like the switch. It works
 * as a form field through `field`, or on its own through `value` and `onValueChange`.
 */
import { Switch, type SwitchProps } from 'app/ui/forms/Switch'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

/** Shows a question with a switch. The driver can touch either of them to answer. */
export function SwitchRow({ title, ...props }: SwitchProps & { title: string }) {
  const { field, value, onValueChange, disabled } = props
  const toggle = () => {
    // Either source can say that the switch is on. With `value` undefined and a field value of
    // false, this gives true.
    const isOn = !(value || field?.value)
    field?.onChange(isOn)
    return onValueChange?.(isOn)
  }
  return (
    <View style={styles.row}>
      <Text
        aria-hidden
        onPress={disabled || field?.submitting ? undefined : toggle}
        style={[screenStyles.text, styles.title]}
      >
        {title}
      </Text>
      <Switch aria-label={title} {...props} />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 * scaleFactor },
  title: { flex: 1, paddingVertical: 14 * scaleFactor },
})
