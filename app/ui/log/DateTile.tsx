import { formatPattern } from 'app/core/time/pattern'
import { bold, Colors, plain, Scaling, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

interface DateTileProps {
  date: string
  /** Shown below the date, for example "6:15am". */
  timeOfDay?: string
}

/** Shows a date like a page of a calendar. */
export function DateTile({ date, timeOfDay }: DateTileProps) {
  const time = Temporal.PlainDate.from(date).toPlainDateTime()
  return (
    <View style={styles.tile}>
      <Text maxFontSizeMultiplier={largestText} style={styles.month}>
        {formatPattern(time, 'MMM').toUpperCase()}
      </Text>
      <Text maxFontSizeMultiplier={largestText} style={styles.day}>
        {time.day}
      </Text>
      <Text maxFontSizeMultiplier={largestText} style={styles.weekday}>
        {formatPattern(time, 'dddd').toUpperCase()}
      </Text>
      {timeOfDay && (
        <Text maxFontSizeMultiplier={largestText} style={styles.time}>
          {timeOfDay}
        </Text>
      )}
    </View>
  )
}

/**
 * Limits how much the text grows with the system's text size, because the rest of the row needs
 * space, too.
 */
const largestText = 1.2

const styles = StyleSheet.create({
  tile: { width: 70 * scaleFactor, alignItems: 'center' },
  month: {
    ...bold('smallText'),
    alignSelf: 'stretch',
    textAlign: 'center',
    backgroundColor: Colors.darkGrayColor,
  },
  day: { ...bold('hugeText', Colors.goldColor), lineHeight: Scaling.fontSizes.hugeText * 1.2 },
  weekday: semibold('smallerText9'),
  time: { ...plain('smallerText'), paddingBottom: 3 * scaleFactor },
})
