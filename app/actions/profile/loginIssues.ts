/*
 * Collects reminders from the recent logs and from the driver's rule set. An uncertified log of
 * today isn't mentioned, while unidentified records of today are.
 */
import { addDays } from 'app/core/time/days'
import { LogIssueTypes, MaxEditableDays } from 'app/models/log/dailyLogConstants'
import { calculatePendingIssues } from 'app/models/log/dailyLogUtils'
import type { State } from 'app/types'

/** Returns what to remind the driver of after the login. */
export function getLoginIssues({ dailyLogs, changeRequests, violations }: State) {
  const { all, today } = dailyLogs
  const firstDate = today && addDays(today.date, -MaxEditableDays)
  // Without a log for today, `firstDate` has no value. The comparison is then false for each log,
  // and no log issue is reported.
  const issues = all
    .filter(log => log.date >= firstDate!)
    .flatMap(log =>
      calculatePendingIssues(
        log,
        changeRequests.byDate[log.date],
        log === today,
      ).pendingIssues.filter(issue => issue !== LogIssueTypes.NoSignature || log !== today),
    )
  // A reminder that doesn't apply leaves false or undefined here, which the filter below removes.
  const texts = [
    issues.includes(LogIssueTypes.NoSignature) && 'You have uncertified logs to review.',
    issues.includes(LogIssueTypes.UnidentifiedRecords) &&
      'You have unidentified driving records to review.',
    violations.hos?.ruleSet.isExempt && 'You are registered as an exempt driver.',
  ]
  return texts.filter(text => typeof text === 'string')
}
