/*
 * Turns the result of a time check into a prompt. Several candidates get a button each, which
 * hands its time to onClose. Otherwise a single OK closes the prompt without a time, because
 * TimeField has by then already reported the one candidate, or null. The wording depends on the
 * type of the correction.
 */
import { formatPattern } from 'app/core/time/pattern'
import { TimeCorrectionType } from 'app/models/log/eventEdits'
import { PickedTimePrompt } from 'app/ui/screens/shared/PickedTimePrompt'

export interface Correction {
  /** The time of day that the driver picked. */
  picked: string
  type: TimeCorrectionType
  /** The time used instead, or several times to choose from. */
  candidates: readonly Temporal.ZonedDateTime[]
}

interface TimeCorrectionProps {
  correction: Correction | null
  /** Receives the time that the driver has chosen, if there was a choice. */
  onClose: (chosen?: Temporal.ZonedDateTime) => void
}

/** Explains why the picked time can't be used as it is, or asks which time was meant. */
export function TimeCorrection({ correction, onClose }: TimeCorrectionProps) {
  if (!correction) return null
  const { picked, candidates } = correction
  // The labels need the time zone, as both candidates can read 1:30 am on the day the clocks go
  // back: "11-01 1:30 am CDT" and "11-01 1:30 am CST".
  const buttons =
    candidates.length > 1
      ? candidates.map(time => ({
          text: formatPattern(time, 'MM-DD h:mm a z'),
          onPress: () => onClose(time),
        }))
      : [{ text: 'OK', onPress: () => onClose() }]
  return <PickedTimePrompt picked={picked} explanation={explain(correction)} buttons={buttons} />
}

const {
  NonExistentTimeDST,
  NonExistentTimeDSTOnDailyLogEnd,
  NonExistentTimeShortDailyLog,
  TimeOnDailyLogEnd,
  AmbiguousTimeDST,
  AmbiguousTimeLongDailyLog,
} = TimeCorrectionType

/**
 * Ends with a full stop because a new sentence follows it in both uses, whereas the next two are
 * joined into one sentence.
 */
const forward =
  'clock moving forward to switch from standard time to daylight saving time in this daily log period.'
const backward = 'clock moving backward to switch from daylight saving time to standard time'
const choose = 'in this daily log period. Please select the correct time from below:'

/**
 * The texts start with a space because they continue the prompt's sentence, as in "The time you
 * selected (1:30 am) is ambiguous".
 */
function explain({ type, candidates }: Correction) {
  // A function, so that the first candidate is read only in the cases that mention it; the list
  // can be empty in others. The seconds are needed to show a move of one second, such as from
  // 12:00:00 am to 11:59:59 pm.
  const write = () => formatPattern(candidates[0], 'h:mm:ss a')
  switch (type) {
    case TimeOnDailyLogEnd:
      return ` is at the end time of the daily log. It is moved back one second to ${write()} to make it fall within the log period.`
    case NonExistentTimeShortDailyLog:
      return ' is nonexistent due to time duration being shorter than a normal day in this daily log period. Please select a different time.'
    case NonExistentTimeDST:
      return ` is nonexistent due to ${forward} A time from the next valid hour is selected instead.`
    case NonExistentTimeDSTOnDailyLogEnd:
      return ` is nonexistent due to ${forward} A time from the next valid hour is selected instead. It is then moved back one second to ${write()} to make it fall within the log period because it is at the end time of the log.`
    case AmbiguousTimeDST:
      return ` is ambiguous due to ${backward} ${choose}`
    case AmbiguousTimeLongDailyLog:
      return ` is ambiguous due to time duration being longer than a normal day ${choose}`
    // Takes each type without a case of its own, so a new type needs one above. TimeField never
    // passes None.
    default:
      return ` is ambiguous due to ${backward} and time duration being longer than a normal day ${choose}`
  }
}
