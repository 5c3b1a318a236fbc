import { bold, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

/** A titled value. `share` is the cell's width compared to the other cells in the row. */
export type FieldCell = readonly [title: string, value: string | null, share?: number]

/** Shows rows of titled values, readable for an officer at arm's length in sunlight. */
export const ReportFields = ({ rows }: { rows: readonly (readonly FieldCell[])[] }) =>
  rows.map(cells => (
    // Rows of three or more cells have short values. Align them, even if a title wraps.
    <View key={cells[0][0]} style={[styles.row, cells.length > 2 && styles.aligned]}>
      {cells.map(([title, value, share = 1]) => (
        <View key={title} style={{ flex: share }}>
          <Text maxFontSizeMultiplier={getLargestText(cells)} style={styles.title}>
            {title.toUpperCase()}
          </Text>
          {/* The spaces keep the row's height if there is no value. */}
          <Text maxFontSizeMultiplier={getLargestText(cells)} style={styles.value}>
            {value || '  '}
          </Text>
        </View>
      ))}
    </View>
  ))

/**
 * Returns the largest text scale for a row. In rows of three or more cells, times and long words
 * would break if they were larger.
 */
const getLargestText = ({ length }: readonly FieldCell[]) => (length > 2 ? 1 : 1.4)

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10 * scaleFactor },
  aligned: { alignItems: 'flex-end' },
  title: semibold('smallerText'),
  value: bold('largeText'),
})
