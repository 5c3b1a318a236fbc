import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { Colors, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

/** Says below a button why it can't be pressed. */
export const RequirementWarning = ({ text }: { text: string }) => (
  <View style={styles.row}>
    <FontAwesomeIcon name="warning" size={16 * scaleFactor} color={Colors.errorTextColor} />
    <Text style={styles.text}>{text}</Text>
  </View>
)

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 * scaleFactor },
  text: { ...semibold('smallText'), flexShrink: 1 },
})
