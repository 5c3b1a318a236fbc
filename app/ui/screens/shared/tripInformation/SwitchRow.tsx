import { Switch, type SwitchProps } from 'app/ui/forms/Switch'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

/** A question, and the switch that answers it. */
export const SwitchRow = ({ title, ...props }: SwitchProps & { title: string }) => (
  <View style={styles.row}>
    <Text style={[screenStyles.text, styles.title]}>{title}</Text>
    <Switch aria-label={title} {...props} />
  </View>
)

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 * scaleFactor },
  title: { flex: 1 },
})
