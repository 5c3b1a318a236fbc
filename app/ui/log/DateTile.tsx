import { formatPattern } from 'app/core/time/pattern'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

interface DateTileProps {
  date: string
  /** Stands below, such as "6:15am". */
  timeOfDay?: string
}

/** A date as a leaf of a calendar. */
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

/** How far the texts follow the system's text size: a row has to have room for more. */
const largestText = 1.2

const { smallerText, smallerText9, smallText, hugeText } = Scaling.fontSizes

const styles = StyleSheet.create({
  tile: { width: 70 * scaleFactor, alignItems: 'center' },
  month: {
    ...CommonStyles.sansBold,
    alignSelf: 'stretch',
    textAlign: 'center',
    color: Colors.whiteColor,
    backgroundColor: Colors.darkGrayColor,
    fontSize: smallText,
  },
  day: {
    ...CommonStyles.sansBold,
    color: Colors.goldColor,
    fontSize: hugeText,
    lineHeight: hugeText * 1.2,
  },
  weekday: { ...CommonStyles.sansSemibold, color: Colors.whiteColor, fontSize: smallerText9 },
  time: {
    ...CommonStyles.openSansFont,
    paddingBottom: 3 * scaleFactor,
    color: Colors.whiteColor,
    fontSize: smallerText,
  },
})
