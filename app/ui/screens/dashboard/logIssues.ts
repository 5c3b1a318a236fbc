/*
 * Turns the pending issues of the daily logs into a yes or no for today's log and into reminder
 * texts for several days. Both functions skip a missing signature on today's log, while the
 * reminders do count one on an earlier log.
 */
import { calculatePendingIssues } from 'app/core/dailyLogUtils'
import { addDays } from 'app/core/time/days'
import { LogIssueTypes, MaxEditableDays } from 'app/models/dailyLogConstants'
import type { State } from 'app/types'

/** Whether today's log waits for the driver; its signature isn't due yet. */
export function hasOpenIssue({ dailyLogs: { today }, changeRequests }: State) {
  if (!today) return false
  const { pendingIssues } = calculatePendingIssues(today, changeRequests.byDate[today.date], true)
  return pendingIssues.some(issue => issue !== LogIssueTypes.NoSignature)
}

/** What to remind the driver of after the log-in. */
export function getLoginIssues({ dailyLogs, changeRequests, violations }: State) {
  const { all, today } = dailyLogs
  const firstDate = today && addDays(today.date, -MaxEditableDays)
  // The limit is inclusive: a log dated exactly `MaxEditableDays` before today is still checked.
  const issues = all
    .filter(log => log.date >= firstDate!)
    .flatMap(log =>
      calculatePendingIssues(
        log,
        changeRequests.byDate[log.date],
        log === today,
      ).pendingIssues.filter(issue => issue !== LogIssueTypes.NoSignature || log !== today),
    )
  const texts = [
    issues.includes(LogIssueTypes.NoSignature) && 'You have uncertified logs to review.',
    issues.includes(LogIssueTypes.UnidentifiedRecords) &&
      'You have unidentified driving records to review.',
    violations.hos?.ruleSet.isExempt && 'You are registered as an exempt driver.',
  ]
  // A condition that isn't met leaves `false` or `undefined` in the list, so only real texts pass.
  return texts.filter(text => typeof text === 'string')
}
