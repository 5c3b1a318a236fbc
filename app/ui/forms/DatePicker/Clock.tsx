/*
 * Draws a time with buttons for single minutes and grids for the hour, the minute and the half of
 * the day. It holds no state: a press hands a changed copy of `time` to `onChange`, and the parent
 * passes it back to be shown. On a 12-hour clock the hour is split into a half, 0 or 12, and a
 * rest from 0 to 11, so that each grid can change its part and keep the other.
 */
import { formatPattern } from 'app/core/time/pattern'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { bold, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { ChoiceGrid } from './ChoiceGrid'
import { IconStep } from './IconStep'

interface ClockProps {
  time: Temporal.PlainDateTime
  is24Hour: boolean
  /** Height of one row. There are six, or seven if `is24Hour` is true. */
  rowHeight: number
  onChange: (time: Temporal.PlainDateTime) => void
}

/**
 * Lets the driver choose a time in a few taps: the hour, the minutes in steps of five, then single
 * minutes.
 */
export function Clock({ time, is24Hour, rowHeight, onChange }: ClockProps) {
  const { hour, minute } = time
  // The part of the hour that the hour grid leaves out and adds again. 15:00 gives 12, so the grid
  // marks 3, and a press on 4 yields 16. With 24 hours it is 0 and the hour is used as it is.
  const half = is24Hour || hour < 12 ? 0 : 12
  // Wraps within the hour and doesn't carry over: 59 plus one is 0, with the hour unchanged.
  // Adding 60 keeps the sum from going negative, since `%` in JavaScript keeps the sign: (0 - 1 +
  // 60) % 60 is 59.
  const addMinutes = (change: number) =>
    onChange(time.with({ minute: (minute + change + 60) % 60 }))

  // The minute grid marks the step at or below the minute, so 37 marks 35, and a press on 35 sets
  // exactly 35. For AM or PM, `hour % 12` drops the old half before the new one is added: 15
  // becomes 3 for AM and stays 15 for PM.
  return (
    <View style={styles.clock}>
      <View style={[styles.header, { height: rowHeight }]}>
        <IconStep name="minus" label="One minute less" onPress={() => addMinutes(-1)} />
        <Text aria-live="polite" maxFontSizeMultiplier={1.2} style={styles.time}>
          {formatPattern(time, is24Hour ? 'HH:mm' : 'h:mm A')}
        </Text>
        <IconStep name="plus" label="One minute more" onPress={() => addMinutes(1)} />
      </View>
      <TitledBlock title="HOUR">
        <ChoiceGrid
          label="Hour"
          columns={6}
          rowHeight={rowHeight}
          choices={is24Hour ? hours24 : hours12}
          selected={hour - half}
          onChoose={chosen => onChange(time.with({ hour: chosen + half }))}
        />
      </TitledBlock>
      <TitledBlock title="MINUTE" titleMarginTop={4 * scaleFactor}>
        <ChoiceGrid
          label="Minute"
          columns={6}
          rowHeight={rowHeight}
          choices={minutes}
          selected={minute - (minute % 5)}
          onChoose={chosen => onChange(time.with({ minute: chosen }))}
        />
      </TitledBlock>
      {!is24Hour && (
        <View style={styles.halves}>
          <ChoiceGrid
            label="AM or PM"
            columns={2}
            rowHeight={rowHeight}
            choices={halves}
            selected={half}
            onChoose={chosen => onChange(time.with({ hour: (hour % 12) + chosen }))}
          />
        </View>
      )}
    </View>
  )
}

/**
 * The padding affects the text, not the value: 5 with length 2 is shown as '05' but reported as 5.
 */
const toChoices = (values: number[], length: number) =>
  values.map(value => ({ value, text: String(value).padStart(length, '0') }))

const minutes = toChoices([0, 5, 10, 15, 20, 25, 30, 35, 40, 45, 50, 55], 2)
/**
 * At six columns these fill four rows, where `hours12` fills two. With the header and two rows of
 * minutes that makes seven rows, against six with the row for AM or PM.
 */
const hours24 = toChoices([...Array(24).keys()], 2)
// 12 o'clock is hour 0 of AM or PM.
const hours12 = [...toChoices([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11], 1), { value: 0, text: '12' }]
/**
 * The values are the hours to add to a rest from 0 to 11.
 */
const halves = [
  { value: 0, text: 'AM' },
  { value: 12, text: 'PM' },
]

const styles = StyleSheet.create({
  clock: { alignSelf: 'stretch' },
  header: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  time: { ...bold('hugeText'), minWidth: 150 * scaleFactor, textAlign: 'center' },
  halves: { marginTop: 8 * scaleFactor },
})
