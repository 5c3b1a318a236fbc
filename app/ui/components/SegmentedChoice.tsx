/*
 * Draws a row of equally wide options that act as one radio group, and reports a press on an
 * unchosen one through onChange. It keeps no state: the highlight follows `chosen`, so it moves
 * only when the caller passes the new value back.
 */
import { bold, Colors, CommonStyles, scaleFactor, semibold } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { TouchableOpacity } from './Touchables'

interface SegmentedChoiceProps<Value> {
  title: string
  /** The title is only for screen readers. */
  isTitleHidden?: boolean
  /**
   * Each value is also the React key, so values must be unique. A badge is drawn inside a text
   * element, and even 0 shows one, because only undefined hides it.
   */
  choices: readonly { value: Value; text: string; subText?: string; badge?: ReactNode }[]
  /**
   * If it matches no choice, nothing is highlighted and no option is disabled here.
   */
  chosen: Value
  onChange: (value: Value) => void
}

/** Shows a few options side by side, one of which is chosen. */
export function SegmentedChoice<Value extends string | number>({
  title,
  isTitleHidden = false,
  choices,
  chosen,
  onChange,
}: SegmentedChoiceProps<Value>) {
  return (
    <View style={styles.section}>
      {!isTitleHidden && <Text style={styles.title}>{title}</Text>}
      <View role="radiogroup" aria-label={title} style={styles.choices}>
        {choices.map(({ value, text, subText, badge }) => {
          const isChosen = value === chosen
          // False for an unchosen option, which style arrays skip, so the gold of the text styles
          // remains. On the chosen option it comes last and replaces that gold, which would vanish
          // on the gold background.
          const color = isChosen && CommonStyles.darkGrayColor
          return (
            <TouchableOpacity
              key={value}
              role="radio"
              aria-checked={isChosen}
              disabled={isChosen}
              onPress={() => onChange(value)}
              style={[styles.choice, isChosen && CommonStyles.goldBackground]}
            >
              <View style={styles.texts}>
                <Text maxFontSizeMultiplier={largestText} style={[styles.text, color]}>
                  {text}
                </Text>
                {subText && (
                  <Text maxFontSizeMultiplier={largestText} style={[styles.subText, color]}>
                    {subText}
                  </Text>
                )}
              </View>
              {badge !== undefined && (
                <Text maxFontSizeMultiplier={largestText} style={styles.badge}>
                  {badge}
                </Text>
              )}
            </TouchableOpacity>
          )
        })}
      </View>
    </View>
  )
}

/**
 * Limits how much the text grows with the system's text size, because the options are side by side.
 */
const largestText = 1.5

/**
 * The hidden overflow clips the chosen option's background to the rounded corners. The badge's
 * radius is half its minimum width, 9 to 18 before scaling, so its ends are round.
 */
const styles = StyleSheet.create({
  section: { alignSelf: 'stretch', gap: 5 * scaleFactor },
  title: bold('smallerText', Colors.lightGrayTextColor),
  choices: {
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
    minHeight: 48 * scaleFactor,
    paddingHorizontal: 4 * scaleFactor,
  },
  texts: { flexShrink: 1, alignItems: 'center' },
  text: { ...bold('smallText', Colors.goldColor), textAlign: 'center' },
  subText: semibold('smallerText', Colors.goldColor),
  badge: {
    ...bold('smallerText'),
    minWidth: 18 * scaleFactor,
    paddingHorizontal: 4 * scaleFactor,
    textAlign: 'center',
    backgroundColor: Colors.redColor,
    borderRadius: 9 * scaleFactor,
    overflow: 'hidden',
  },
})
