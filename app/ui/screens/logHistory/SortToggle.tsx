/*
 * Draws a two-part switch for the order of the log list, with the issue count as a badge on one
 * part. It keeps no state: the parent passes the current order, receives the pressed one through
 * onChange and must pass it back in for the highlight to move.
 */
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

export type LogSortType = 'sortByDate' | 'sortByPendingIssues'

interface SortToggleProps {
  sortType: LogSortType
  /**
   * Shown as it is, including 0.
   */
  issueCount: number
  onChange: (sortType: LogSortType) => void
}

/**
 * The order here is the order on the screen, from left to right. The const assertion keeps the
 * literal types, so that a type can go to onChange without a cast.
 */
const choices = [
  ['sortByPendingIssues', 'BY PENDING ISSUES'],
  ['sortByDate', 'BY DATE'],
] as const

export function SortToggle({ sortType, issueCount, onChange }: SortToggleProps) {
  return (
    <View style={styles.section}>
      <Text style={styles.title}>Sort Log List</Text>
      <View role="radiogroup" aria-label="Sort Log List" style={styles.toggle}>
        {choices.map(([type, text]) => {
          // The chosen part is disabled, so onChange is called only for a change. With
          // 'sortByDate' chosen, for example, the second part is gold and inactive, and just the
          // first one reacts to a press.
          const isChosen = type === sortType
          return (
            <TouchableOpacity
              key={type}
              role="radio"
              aria-checked={isChosen}
              disabled={isChosen}
              onPress={() => onChange(type)}
              style={[styles.choice, isChosen && CommonStyles.goldBackground]}
            >
              <Text style={[styles.text, isChosen && CommonStyles.darkGrayColor]}>{text}</Text>
              {type === 'sortByPendingIssues' && <Text style={styles.badge}>{issueCount}</Text>}
            </TouchableOpacity>
          )
        })}
      </View>
    </View>
  )
}

const { smallText, smallerText } = Scaling.fontSizes

/**
 * The toggle hides overflow so that the gold background of the chosen part doesn't stick out of
 * the rounded border. The badge's radius is half its minimum width, which gives it round ends.
 */
const styles = StyleSheet.create({
  section: { gap: 5 * scaleFactor },
  title: { ...CommonStyles.sansBold, color: Colors.lightGrayTextColor, fontSize: smallerText },
  toggle: {
    flexDirection: 'row',
    borderWidth: scaleFactor,
    borderColor: Colors.goldColor,
    borderRadius: 5 * scaleFactor,
    overflow: 'hidden',
  },
  choice: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6 * scaleFactor,
    minHeight: 44 * scaleFactor,
  },
  text: { ...CommonStyles.sansBold, color: Colors.goldColor, fontSize: smallText },
  badge: {
    ...CommonStyles.sansBold,
    minWidth: 18 * scaleFactor,
    paddingHorizontal: 4 * scaleFactor,
    textAlign: 'center',
    color: Colors.whiteColor,
    backgroundColor: Colors.redColor,
    borderRadius: 9 * scaleFactor,
    fontSize: smallerText,
    overflow: 'hidden',
  },
})
