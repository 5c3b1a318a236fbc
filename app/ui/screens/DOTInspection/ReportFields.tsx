import { bold, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

/** A title with its value, and how much of the row it takes compared to the others. */
export type FieldCell = readonly [title: string, value: string | null, share?: number]

/** Rows of titled values, readable for a stranger at arm's length in the sun. */
export const ReportFields = ({ rows }: { rows: readonly (readonly FieldCell[])[] }) =>
  rows.map(cells => (
    // Many values are short ones, which stand on one line whatever becomes of their titles.
    <View key={cells[0][0]} style={[styles.row, cells.length > 2 && styles.aligned]}>
      {cells.map(([title, value, share = 1]) => (
        <View key={title} style={{ flex: share }}>
          <Text maxFontSizeMultiplier={getLargestText(cells)} style={styles.title}>
            {title.toUpperCase()}
          </Text>
          {/* The row keeps its height without a value. */}
          <Text maxFontSizeMultiplier={getLargestText(cells)} style={styles.value}>
            {value || '  '}
          </Text>
        </View>
      ))}
    </View>
  ))

/** How far a row's texts follow the system's text size: times and long words have to stay whole. */
const getLargestText = ({ length }: readonly FieldCell[]) => (length > 2 ? 1 : 1.4)

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10 * scaleFactor },
  aligned: { alignItems: 'flex-end' },
  title: semibold('smallerText'),
  value: bold('largeText'),
})
