/*
 * Turns issue kinds into a list of warnings, each with a title, an explanation and one button. The
 * wording depends on the kind, on the number of events without a location and on whether the day
 * is today. A press hands the same kind back to the caller, which decides how to resolve it.
 */
import { LogIssueTypes } from 'app/models/log/dailyLogConstants'
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { Colors, CommonStyles, plain, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

/** The kinds of issues that the driver can resolve in a log. */
export type PendingIssue = Exclude<
  (typeof LogIssueTypes)[keyof typeof LogIssueTypes],
  typeof LogIssueTypes.FleetManagerHeaderEdits | typeof LogIssueTypes.CoDriverDrivingTime
>

interface PendingIssuesProps {
  /**
   * Each kind may occur once at most, because it serves as the key of its row.
   */
  issues: readonly PendingIssue[]
  /** How many events have no location. */
  missingLocations: number
  /**
   * Only changes the wording here. The caller has already removed the issues that don't apply to
   * today.
   */
  forToday: boolean
  onPress: (issue: PendingIssue) => unknown
}

/** Lists the pending issues of a log, each with a button for resolving it. */
export function PendingIssues({ issues, missingLocations, forToday, onPress }: PendingIssuesProps) {
  // An empty list draws nothing, so the heading around it is up to the caller.
  return issues.map(issue => {
    const { title, text, button } = describeIssue(issue, missingLocations, forToday)
    return (
      <View key={issue} style={styles.issue}>
        <FontAwesomeIcon
          name="warning"
          size={Math.round(20 * scaleFactor)}
          color={Colors.dutyStatusColors.drivingViolation}
        />
        <View style={styles.texts}>
          <Text style={[styles.text, CommonStyles.sansBold]}>{title}</Text>
          <Text style={styles.text}>{text}</Text>
        </View>
        <Button
          text={button}
          aria-label={`${title}: ${button}`}
          width={104 * scaleFactor}
          height={40 * scaleFactor}
          fontSize={Scaling.fontSizes.smallerText}
          textStyle={CommonStyles.sansBold}
          onPress={() => onPress(issue)}
        />
      </View>
    )
  })
}

/**
 * Has no default branch on purpose of type checking: with a kind left out, the result could be
 * undefined, and destructuring it in the component wouldn't compile under strict null checks.
 */
function describeIssue(issue: PendingIssue, count: number, forToday: boolean) {
  const day = forToday ? 'today' : 'this date'
  switch (issue) {
    // Only reached for past days, because useLogDay filters this kind out of today's issues.
    case LogIssueTypes.NoSignature:
      return {
        title: 'You must sign this log',
        text: 'Please look over this log and sign it if everything is correct.',
        button: 'SIGN LOG',
      }
    // The count appears in the title only: 1 gives "1 duty status event needs a location", and 2
    // gives "2 duty status events need a location".
    case LogIssueTypes.EventsMissingLocation:
      return {
        title: `${count} duty status ${count > 1 ? 'events need' : 'event needs'} a location`,
        text: 'Please review the event and manually add a location description.',
        button: 'ADD LOCATION',
      }
    case LogIssueTypes.UnidentifiedRecords:
      return {
        title: 'Unidentified Driving Records',
        text: `Accept or reject unidentified driving records from ${day}.`,
        button: 'REVIEW',
      }
    case LogIssueTypes.AssignEldEvents:
      return {
        title: 'Assign Driving Records',
        text: 'Accept or reject driving records assigned by a co-driver.',
        button: 'REVIEW',
      }
    case LogIssueTypes.FleetManagerEdits:
      return {
        title: 'Fleet Manager Log Edits',
        text: `Accept or reject fleet manager edits from ${day}.`,
        button: 'REVIEW',
      }
  }
}

const styles = StyleSheet.create({
  issue: { flexDirection: 'row', alignItems: 'center', gap: 10 * scaleFactor },
  texts: { flex: 1 },
  text: plain('smallText'),
})
