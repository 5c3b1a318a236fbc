/*
 * Edits two form fields that depend on each other: date, an ISO day string, and time, an exact
 * instant on that day. A picked value does not go straight into the form. Instead, pickDate and
 * pickTime check it in the given time zone, store a value that fits and tell the driver what was
 * wrong. When a clock change skips or repeats the picked time, the correction state opens a
 * prompt, whose answer sets the time once more.
 */
import { useField, type Validator } from 'app/core/forms'
import { isBefore } from 'app/core/time/instant'
import { formatPattern } from 'app/core/time/pattern'
import { required } from 'app/models/forms/validators'
import { checkInspectionTime, type TimeIssue } from 'app/models/vehicleInspection/inspectionTime'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useNotice } from 'app/ui/components/useNotice'
import { DateTimeInput } from 'app/ui/forms/DateTimeInput'
import { PickedTimePrompt } from 'app/ui/screens/shared/PickedTimePrompt'
import { controlStyles } from 'app/ui/screens/shared/pagedForm/styles'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { dateIcon, timeIcon } from './icons'

interface InspectionTimeFieldsProps {
  timezone: string
  disabled: boolean
}

interface Correction {
  picked: string
  /**
   * 'ahead' is left out because it gets a plain notice; the other issues need the prompt with its
   * answers.
   */
  issue: Exclude<TimeIssue, 'ahead'>
  times: readonly Temporal.Instant[]
}

/** Asks for the day of the inspection, and for its time as an instant on that day. */
export function InspectionTimeFields({ timezone, disabled }: InspectionTimeFieldsProps) {
  const date = useField<string>('date', { validate: validateDate })
  const time = useField<Temporal.Instant>('time', { validate: validateTime })
  const [correction, setCorrection] = useState<Correction | null>(null)
  const { prompt, showNotice } = useNotice()

  const pickDate = (_: unknown, { year, month, day }: Temporal.PlainDateTime) => {
    const picked = new Temporal.PlainDate(year, month, day).toString()
    // Picking the same day again must keep the time, so return before it is cleared.
    if (picked === date.value) return
    // Today is taken in the zone of the inspection, where the day may differ from the phone's. ISO
    // days with four-digit years sort by date as text: if today is '2024-03-05', the pick
    // '2024-03-07' is greater, so the 5th is stored instead.
    const today = Temporal.Now.plainDateISO(timezone).toString()
    const isAhead = picked > today
    // The stored instant belongs to the former day, so it cannot stay when the date changes.
    time.onChange(null)
    date.onChange(isAhead ? today : picked)
    if (isAhead) showNotice({ text: 'You cannot set the date of inspection past today.' })
  }
  const pickTime = (_: unknown, picked: Temporal.PlainDateTime) => {
    const { issue, times } = checkInspectionTime(date.value!, picked.toPlainTime(), timezone)
    // Stores the first match at once, or clears the field if there is none. The prompt can replace
    // it afterwards: when clocks go back from 2:00 to 1:00, 1:30 AM occurs twice, and the driver
    // has to say which one is meant.
    time.onChange(times.at(0) ?? null)
    if (issue === 'ahead') {
      showNotice({ text: aheadText })
    } else if (issue) {
      setCorrection({ picked: formatPattern(picked, 'h:mm a'), issue, times })
    }
  }

  const picker = {
    disabled,
    timezone,
    confirmBtnText: 'Confirm',
    cancelBtnText: 'Cancel',
    style: controlStyles.control,
  }
  return (
    <>
      <TitledBlock title="DATE OF INSPECTION">
        <DateTimeInput
          {...picker}
          field={{ ...date, onChange: leaveToPick }}
          mode="date"
          displayFormat="MMMM D, YYYY"
          placeholder="Select date"
          iconComponent={<View style={styles.icon}>{dateIcon}</View>}
          onChange={pickDate}
        />
      </TitledBlock>
      <TitledBlock title="TIME OF INSPECTION">
        <DateTimeInput
          {...picker}
          field={{ ...time, onChange: leaveToPick }}
          mode="time"
          displayFormat="h:mma z"
          placeholder="Select time"
          iconComponent={<View style={styles.icon}>{timeIcon}</View>}
          onChange={pickTime}
        />
      </TitledBlock>
      {prompt}
      {correction && (
        <PickedTimePrompt
          picked={correction.picked}
          explanation={explanations[correction.issue]}
          buttons={answers[correction.issue].map((text, index) => ({
            text,
            onPress: () => {
              // Relies on times and answers having the same order, so the first button must stand
              // for times[0].
              time.onChange(correction.times[index])
              setCorrection(null)
            },
          }))}
        />
      )}
    </>
  )
}

const validateDate = [required('Date is required.')]
const aheadText = 'You cannot set the time of inpsection past the current time.'
// The phone's clock may have been set back since the time was taken from it.
const isPast: Validator = time =>
  isBefore(Temporal.Now.instant(), time as Temporal.Instant) ? aheadText : undefined
const validateTime = [required('Time is required.'), isPast]

/** Does nothing, because a picked value is checked before it enters the form. */
const leaveToPick = () => {}

/**
 * The texts begin with a space because they go on from the picked time, as in "2:30 AM is
 * nonexistent".
 */
const explanations = {
  nonexistent:
    ' is nonexistent due to clock moving forward to switch from standard time to daylight saving time on this day. A time from the next valid hour is selected instead.',
  ambiguous:
    ' is ambiguous due to clock moving backward to switch from daylight saving time to standard time on this day. Please select the correct time from below:',
}

/** One answer for each time found. */
const answers = {
  nonexistent: ['OK'],
  ambiguous: ['BEFORE CLOCK CHANGE', 'AFTER CLOCK CHANGE'],
}

const styles = StyleSheet.create({
  icon: { width: 32, alignItems: 'center' },
})
