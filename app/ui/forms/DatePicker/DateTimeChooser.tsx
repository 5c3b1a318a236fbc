/*
 * Holds the choice while the driver edits it, and hands it over when it is confirmed. Calendar and
 * Clock change the same state: the calendar replaces the day and keeps the time, the clock does
 * the reverse. Mode 'datetime' shows them in turn, with the confirm button leading from the first
 * to the second.
 */
import { PromptContent } from 'app/ui/components/PromptContent'
import { scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { useWindowDimensions } from 'react-native'
import { Calendar } from './Calendar'
import { Clock } from './Clock'

export type DateMode = 'date' | 'time' | 'datetime'

interface DateTimeChooserProps {
  mode: DateMode
  /** The date and time selected at first. */
  start: Temporal.PlainDateTime
  is24Hour: boolean
  minimum?: Temporal.PlainDate
  maximum?: Temporal.PlainDate
  confirmText: string
  cancelText: string
  onConfirm: (date: Temporal.PlainDateTime) => void
  onCancel: () => void
}

/** Shows a calendar, a clock, or one after the other. */
export function DateTimeChooser({
  mode,
  start,
  is24Hour,
  onConfirm,
  ...props
}: DateTimeChooserProps) {
  // Read once when the chooser mounts; a later `start` is ignored. The clock edits hours and
  // minutes, so smaller parts are cleared instead of leaking into the result.
  const [chosen, setChosen] = useState(() =>
    start.with({ second: 0, millisecond: 0, microsecond: 0, nanosecond: 0 }),
  )
  // Turns false once and never back, so the way from the clock to the calendar is to cancel and
  // reopen.
  const [isDateStep, setDateStep] = useState(mode !== 'time')
  // The hook renders again when the phone is turned. At a scale factor of 1, a height of 400 gives
  // rows of (400 - 150) / 7, about 35.7, while 800 reaches the cap of 44.
  const { height } = useWindowDimensions()
  // Seven rows, the title and the buttons have to fit on a phone held sideways.
  const rowHeight = Math.min(44 * scaleFactor, (height - 150 * scaleFactor) / 7)

  // In mode 'date' the time of `start` is dropped: 14:30 becomes midnight of the chosen day.
  const confirm = () => {
    if (mode === 'datetime' && isDateStep) setDateStep(false)
    else onConfirm(mode === 'date' ? chosen.withPlainTime() : chosen)
  }

  return (
    <PromptContent
      buttons={[
        { text: props.cancelText, onPress: props.onCancel },
        { text: props.confirmText, onPress: confirm },
      ]}
    >
      {isDateStep ? (
        <Calendar
          date={chosen.toPlainDate()}
          minimum={props.minimum}
          maximum={props.maximum}
          rowHeight={rowHeight}
          onChange={date => setChosen(date.toPlainDateTime(chosen.toPlainTime()))}
        />
      ) : (
        <Clock time={chosen} is24Hour={is24Hour} rowHeight={rowHeight} onChange={setChosen} />
      )}
    </PromptContent>
  )
}
