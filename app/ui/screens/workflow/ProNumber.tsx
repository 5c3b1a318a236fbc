/*
 * Renders the number as a small one-line badge, or nothing when the text is null or empty, so
 * cards can pass a stop's value without checking it first.
 */
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text } from 'react-native'

/** Shows the carrier's number for the load. */
export const ProNumber = ({ text }: { text: string | null }) =>
  text ? (
    <Text numberOfLines={1} style={styles.box}>
      {text}
    </Text>
  ) : null

const styles = StyleSheet.create({
  box: {
    ...bold('smallText', Colors.pureWhiteColor),
    flexShrink: 1,
    alignSelf: 'center',
    paddingVertical: 3 * scaleFactor,
    paddingHorizontal: 10 * scaleFactor,
    borderRadius: 4 * scaleFactor,
    overflow: 'hidden',
    backgroundColor: Colors.mediumGrayColor,
  },
})
