/*
 * Renders a question with its choices as a group of radio buttons. The component holds no state:
 * the parent passes the chosen value, and a press hands the pressed value to onChange, so the
 * check mark moves only when the parent passes the new value back.
 */
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon, type FontAwesomeName } from 'app/ui/components/GlyphIcons'
import { bold, Colors, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

/**
 * Value is inferred from the choices, so onChange can't hand out a value outside of their type.
 * Each value also serves as the React key and must be unique within the list.
 */
interface CheckedChoiceProps<Value> {
  question: string
  choices: readonly { value: Value; text: string; icon: FontAwesomeName }[]
  chosen: Value
  onChange: (value: Value) => void
}

/** Shows choices as radio buttons, one below the other, with a check mark on the chosen one. */
export function CheckedChoice<Value extends string>({
  question,
  choices,
  chosen,
  onChange,
}: CheckedChoiceProps<Value>) {
  return (
    <View role="radiogroup" aria-label={question} style={styles.choices}>
      <Text style={styles.question}>{question}</Text>
      {choices.map(({ value, text, icon }) => {
        // Drives the colors, the check mark and aria-checked together, so that what is seen and
        // what a screen reader says can't differ.
        const isChosen = value === chosen
        return (
          <Button
            key={value}
            role="radio"
            aria-checked={isChosen}
            text={text}
            width={260 * scaleFactor}
            height={48 * scaleFactor}
            fontSize={Scaling.fontSizes.normalText}
            textStyle={styles.text}
            bgColor={isChosen ? Colors.goldColor : Colors.textInputColors.background}
            textColor={isChosen ? Colors.darkGrayColor : Colors.whiteColor}
            leftIcon={
              isChosen ? <FontAwesomeIcon name="check-square-o" size={iconSize} /> : undefined
            }
            rightIcon={<FontAwesomeIcon name={icon} size={iconSize} />}
            onPress={() => onChange(value)}
          />
        )
      })}
    </View>
  )
}

const iconSize = Math.round(20 * scaleFactor)

const styles = StyleSheet.create({
  choices: { alignItems: 'center', gap: 12 * scaleFactor },
  question: { ...bold('normalText'), textAlign: 'center' },
  text: { textAlign: 'left', paddingLeft: 10 * scaleFactor },
})
