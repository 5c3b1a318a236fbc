/*
 * Turns the state of a driving limit into a colored notice. `DrivingAlert` chooses the color and
 * icon from the status and takes the wording from `getAlertText`, which looks up the alert type in
 * a table of texts and fills in the durations. The text travels as an array, so the time left can
 * be underlined separately.
 */
import { DrivingAlertTypes, DrivingStatus } from 'app/models/log/violationConstants'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

type DrivingAlertType = (typeof DrivingAlertTypes)[keyof typeof DrivingAlertTypes]

export interface DrivingAlertProps {
  alertType: DrivingAlertType
  drivingStatus: DrivingStatus
  /** Time left before the limit. */
  hours?: number
  /**
   * Minutes on top of `hours`, not the total. Nothing is carried over: 0 hours and 65 minutes
   * reads "65 minutes". If both are left out, a warning says "less than 1 minute".
   */
  minutes?: number
  /** How long the other part of a split break must be. */
  splitBreakHours?: number
  /**
   * Added to `splitBreakHours` in the text, and left out of it when zero. Just the two split-break
   * alert types use these values.
   */
  splitBreakMinutes?: number
}

const { drivingWarning, drivingViolation } = Colors.dutyStatusColors

/** Warns that an hours-of-service limit is near or has been exceeded. Otherwise, shows nothing. */
export function DrivingAlert(props: DrivingAlertProps) {
  // Must come first, because the code below treats a status other than `Warning` as a violation
  // when it chooses the color and icon.
  if (props.drivingStatus === DrivingStatus.Normal) return null
  const isWarning = props.drivingStatus === DrivingStatus.Warning
  const color = isWarning ? drivingWarning : drivingViolation
  // For a violation, the array has one element, so `timeLeft` and `after` are undefined and
  // nothing is drawn for them.
  const [before, timeLeft, after] = getAlertText(props)
  return (
    <View aria-live="polite" style={[styles.frame, { borderColor: color }]}>
      <FontAwesomeIcon
        name={isWarning ? 'warning' : 'minus-circle'}
        size={Math.round(20 * scaleFactor)}
        color={color}
      />
      <Text style={[styles.text, { color }]}>
        {before}
        {timeLeft && <Text style={styles.timeLeft}>{timeLeft}</Text>}
        {after}
      </Text>
    </View>
  )
}

/** Returns the text of the alert. A warning has three parts. The second one is the time left. */
export function getAlertText({
  alertType,
  drivingStatus,
  hours = 0,
  minutes = 0,
  splitBreakHours = 0,
  splitBreakMinutes = 0,
}: DrivingAlertProps): readonly string[] {
  // With 7 hours and 30 minutes, the table gets "7 hours and 30 minutes"; with 0 minutes, just "7
  // hours".
  const splitBreakEnd = splitBreakMinutes > 0 ? ` and ${countMinutes(splitBreakMinutes)}` : ''
  const texts = alertTexts[alertType](`${splitBreakHours} hours${splitBreakEnd}`)
  // Other statuses get the warning text, including `Normal`, which `DrivingAlert` has already
  // handled before it asks for a text.
  if (drivingStatus === DrivingStatus.Violation) return [texts.violation]
  const [before, after] = texts.warning
  // For a `DutyShift` warning with 1 hour and 5 minutes, the middle part is "1 hour and 5
  // minutes", between "You will reach your SHIFT limit in " and the sentence that starts with a
  // period.
  return [before, describeLength(hours, minutes), after]
}

interface AlertTexts {
  /** The texts before and after the time left. */
  warning: readonly [string, string]
  /**
   * Complete by itself, because a violation has no time left to show.
   */
  violation: string
}

/**
 * `Record` makes the compiler demand an entry for every alert type. The entries are functions
 * because two of them need the length of the split break; the others ignore it. The parts of a
 * warning are joined without separators, so they must bring their own spaces and punctuation
 * around the time.
 */
const alertTexts: Record<DrivingAlertType, (splitBreak: string) => AlertTexts> = {
  [DrivingAlertTypes.DrivingBreak]: () => ({
    warning: ['You have ', ' left before a break is required to DRIVE.'],
    violation:
      'You may have exceeded the amount of time you can be on-duty without a break. It may be an H.O.S. violation to DRIVE afterwards.',
  }),
  [DrivingAlertTypes.DrivingBreakInDrivingTimeMode]: () => ({
    warning: ['You have ', ' of DRIVING time left before a break is required to DRIVE.'],
    violation:
      'You may have exceeded the amount of time you can DRIVE without a break. It may be an H.O.S. violation to DRIVE afterwards.',
  }),
  [DrivingAlertTypes.DrivingLimit]: () => ({
    warning: ['You have ', ' of driving time remaining in the shift.'],
    violation: 'You may have exceeded your driving time limit in the shift.',
  }),
  [DrivingAlertTypes.DutyShift]: () => ({
    warning: [
      'You will reach your SHIFT limit in ',
      '. It may be an H.O.S. violation to drive after reaching your shift limit.',
    ],
    violation:
      'You may have exceeded your SHIFT limit. It may be an H.O.S. violation to DRIVE afterwards.',
  }),
  [DrivingAlertTypes.DutyCycle]: () => ({
    warning: [
      'You have ',
      ' left in your CYCLE. It may be an H.O.S. violation to drive after reaching your cycle limit.',
    ],
    violation:
      'You may have exceeded your CYCLE limit. It may be an H.O.S. violation to DRIVE afterwards.',
  }),
  // The two split-break types differ in where the rest may be taken: this one accepts off duty or
  // sleeper, the next one sleeper alone.
  [DrivingAlertTypes.DutyShiftPendingLongSBDeduction]: splitBreak =>
    describeSplitBreak(`${splitBreak} OFF or SLEEPER`),
  [DrivingAlertTypes.DutyShiftPendingShortOFFSBDeduction]: splitBreak =>
    describeSplitBreak(`${splitBreak} in SLEEPER`),
}

/**
 * Puts the same advice into both texts: before the time in a warning, and after the statement in a
 * violation. The part after the time is then just the period.
 */
function describeSplitBreak(rest: string): AlertTexts {
  const advice = `You are using Split Sleeper, your next rest must be ${rest} to avoid violation.`
  return {
    warning: [`${advice} You will reach your SHIFT limit in `, '.'],
    violation: `You may have exceeded your SHIFT limit. ${advice}`,
  }
}

/**
 * Leaves out zero parts: 2 and 0 gives "2 hours", 0 and 1 gives "1 minute", and 0 and 0 gives
 * "less than 1 minute", so a warning never shows an empty time.
 */
function describeLength(hours: number, minutes: number) {
  if (hours === 0) return minutes > 0 ? countMinutes(minutes) : 'less than 1 minute'
  const hoursText = `${hours} ${hours > 1 ? 'hours' : 'hour'}`
  return minutes > 0 ? `${hoursText} and ${countMinutes(minutes)}` : hoursText
}

/**
 * Expects at least 1. The callers test `minutes > 0` first, since zero would get the singular.
 */
const countMinutes = (minutes: number) => `${minutes} ${minutes > 1 ? 'minutes' : 'minute'}`

const styles = StyleSheet.create({
  frame: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    paddingVertical: 8 * scaleFactor,
    paddingHorizontal: 10 * scaleFactor,
    borderWidth: 1.5 * scaleFactor,
    borderRadius: 5 * scaleFactor,
  },
  text: {
    ...CommonStyles.sansSemibold,
    flex: 1,
    fontSize: Scaling.fontSizes.normalText,
  },
  timeLeft: { textDecorationLine: 'underline' },
})
