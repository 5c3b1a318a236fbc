import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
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
          <Text style={styles.title}>{title.toUpperCase()}</Text>
          {/* The row keeps its height without a value. */}
          <Text style={styles.value}>{value || '  '}</Text>
        </View>
      ))}
    </View>
  ))

const { largeText, smallerText } = Scaling.fontSizes

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10 * scaleFactor },
  aligned: { alignItems: 'flex-end' },
  title: { ...CommonStyles.sansSemibold, color: Colors.whiteColor, fontSize: smallerText },
  value: { ...CommonStyles.sansBold, color: Colors.whiteColor, fontSize: largeText },
})
