/*
 * Draws one day of the log history as a pressable row with a date tile, a status text and a
 * coloured badge. The entry alone determines what is shown: getBadge picks the label and its
 * colour, and the text reports a missing log or the number of pending issues. A press passes the
 * date to onLog.
 */
import { ChevronRightIcon } from 'app/ui/components/Icons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { DateTile } from 'app/ui/log/DateTile'
import { bold, Colors, CommonStyles, plain, scaleFactor } from 'app/ui/theme'
import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { LogHistoryEntry, LogHistoryProps } from './LogHistory'

/**
 * LogHistory imports this component, while this module takes only types from LogHistory. Type
 * imports are erased, so there is no import cycle at run time.
 */
interface LogHistoryRowProps extends Pick<LogHistoryProps, 'onLog'> {
  entry: LogHistoryEntry
}

// `memo` skips the rows when the list re-renders because it has measured its height.
export const LogHistoryRow = memo(function LogHistoryRow({ entry, onLog }: LogHistoryRowProps) {
  // listEntries gives absent days an issue count of 0, so the two texts don't appear together. A
  // day with a log and no issues has an empty text, which still fills the middle and keeps the
  // badge on the right.
  const { date, absent, issueCount } = entry
  const [badge, badgeStyle] = getBadge(entry)
  return (
    <TouchableOpacity
      onPress={() => onLog(date, true)}
      style={[styles.row, absent && styles.absent]}
    >
      <DateTile date={date} />
      <Text style={styles.text}>
        {absent && 'No Daily Log'}
        {issueCount > 0 && (
          <>
            <Text style={styles.count}>{issueCount}</Text>
            {issueCount === 1 ? ' Pending Issue' : ' Pending Issues'}
          </>
        )}
      </Text>
      <Text maxFontSizeMultiplier={1.5} style={[styles.badge, badgeStyle]}>
        {badge}
      </Text>
      <View style={styles.arrow}>
        <ChevronRightIcon tintColor={Colors.whiteColor} />
      </View>
    </TouchableOpacity>
  )
})

/**
 * The const assertions make each result a pair, so that the caller's destructuring gets a separate
 * type for the label and for the style.
 */
function getBadge({ absent, isSigned }: LogHistoryEntry) {
  // This test must come first. Absent days have isSigned set to false and would otherwise be
  // labelled UNSIGNED.
  if (absent) return ['CREATE LOG', styles.create] as const
  return isSigned ? (['SIGNED', styles.signed] as const) : (['UNSIGNED', styles.unsigned] as const)
}

/**
 * Later styles win where they are combined, so absent replaces the background of row, and unsigned
 * replaces the dark text colour of badge with white.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
    overflow: 'hidden',
  },
  absent: { backgroundColor: Colors.mediumGrayColor },
  text: { ...plain('smallText'), flex: 1 },
  count: { ...CommonStyles.sansBold, color: Colors.goldColor },
  badge: {
    ...bold('smallerText', Colors.darkGrayColor),
    minWidth: 84 * scaleFactor,
    paddingHorizontal: 4 * scaleFactor,
    paddingVertical: 4 * scaleFactor,
    textAlign: 'center',
    borderRadius: 3 * scaleFactor,
    overflow: 'hidden',
  },
  create: { backgroundColor: Colors.goldColor },
  signed: { backgroundColor: Colors.greenColor },
  unsigned: { backgroundColor: Colors.redColor, color: Colors.whiteColor },
  arrow: { paddingRight: 10 * scaleFactor },
})
