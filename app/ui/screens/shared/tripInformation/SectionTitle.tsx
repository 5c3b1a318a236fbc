import { bold, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text } from 'react-native'

/** Shows a title above several fields of a long form. */
export const SectionTitle = ({ text }: { text: string }) => (
  <Text role="heading" style={styles.title}>
    {text}
  </Text>
)

const styles = StyleSheet.create({
  title: { ...bold('normalText'), marginTop: 8 * scaleFactor },
})
