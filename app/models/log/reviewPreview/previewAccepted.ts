import { LogIssueStatus } from 'app/models/log/dailyLogConstants'
import { type ConvertedChangeRequest, hasLostDriving } from 'app/models/log/dailyLogUtils'
import { assignAcceptedEvents } from './assignAcceptedEvents'
import { type Days, followDays } from './followDays'
import { mergeAcceptedEventEdits } from './mergeAcceptedEventEdits'
import { isAccepted, type Reviewed } from './reviewed'

type Issue = Reviewed<ConvertedChangeRequest>

/**
 * Returns the days, oldest first, with everything that has been accepted so far. Unchanged days
 * stay the same objects.
 */
export function previewAccepted(days: Days, issues: readonly Issue[]): Days {
  const edits = issues.filter(issue => 'editEventType' in issue)
  const edited = days.map(day => {
    const ofDay = edits.filter(({ affectedDates }) => affectedDates.includes(day.date))
    return mergeAcceptedEventEdits(day, ofDay)
  })
  const assignments = issues.filter(issue => 'overlappedEvents' in issue)
  return assignAcceptedEvents(followDays(days, edited), assignments)
}

/**
 * Returns true if the days would lose recorded driving if the driver accepted the issue as well.
 * The answers are applied one after the other, so each step is checked.
 */
export function losesDriving(days: Days, issues: readonly Issue[], issue: Issue) {
  const accepted = issues
    .filter(other => other === issue || isAccepted(other))
    .map(other => ({ ...other, status: LogIssueStatus.Accepted }))
  const steps = accepted.map((_, index) => previewAccepted(days, accepted.slice(0, index + 1)))
  return steps.some((step, index) => hasLostDriving(steps[index - 1] ?? days, step))
}
