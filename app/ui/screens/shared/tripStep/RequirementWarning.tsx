/*
 * Draws a warning icon and a text side by side. The text may shrink, so a long reason wraps within
 * the row instead of running past its edge.
 */
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { Colors, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

/** Shows below a button why the driver can't press it. */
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
