/*
 * Puts the current value of a log header field next to the requested one, with an arrow between
 * them. Both sides go through the same Value component, so they have the same label and format and
 * differ only in the value.
 */
import type { DailyLog } from 'app/models/ModelRegistry'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useWindowShape } from 'app/ui/hooks/dimensions'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { bold, Colors, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { describeHeaderValue, getHeaderValue, headerLabels } from './headerValues'

interface HeaderFieldIssueProps {
  /**
   * May be undefined; getHeaderValue receives it unchecked.
   */
  log: DailyLog | undefined
  /** The path of the field. For example, "driver.state". */
  field: string
  /**
   * Header fields differ in type, so this stays unknown until describeHeaderValue turns it into
   * text with the help of the field's path.
   */
  value: unknown
}

/** Shows the value of a field in the log's header, and the value that the carrier wants. */
export function HeaderFieldIssue({ log, field, value }: HeaderFieldIssueProps) {
  const { isLandscape } = useWindowShape()
  // Landscape windows have room for both values side by side; otherwise they are stacked.
  return (
    <View style={isLandscape ? styles.row : styles.column}>
      <Value field={field} value={getHeaderValue(log, field)} />
      <View style={styles.arrow}>
        <Text style={styles.arrowText}>CHANGED TO</Text>
        <FontAwesomeIcon
          name="long-arrow-right"
          size={Scaling.fontSizes.largeText}
          color={Colors.whiteColor}
        />
      </View>
      <Value field={field} value={value} />
    </View>
  )
}

function Value({ field, value }: Pick<HeaderFieldIssueProps, 'field' | 'value'>) {
  return (
    <View style={styles.value}>
      <TitledBlock title={headerLabels[field]}>
        <Text style={screenStyles.text}>{describeHeaderValue(field, value)}</Text>
      </TitledBlock>
    </View>
  )
}

/**
 * React Native doesn't shrink views by default. With flexShrink, long values give way in the row,
 * so that the arrow and the second value keep their place.
 */
const styles = StyleSheet.create({
  column: { gap: 10 * scaleFactor },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 * scaleFactor },
  value: { flexShrink: 1 },
  arrow: { flexDirection: 'row', alignItems: 'center', gap: 8 * scaleFactor },
  arrowText: bold('smallerText', Colors.lightGrayTextColor),
})
