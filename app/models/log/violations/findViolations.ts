import { HOSRuleSet } from '../../hos'
import type { User } from '../../profile/User'
import { DailyLog } from '../DailyLog'
import type { LogDay } from '../LogDate'
import { ViolationTypes } from '../violationConstants'
import { getEditableLogs, getFirstEditableDate } from './editableLogs'
import { findFormIssues } from './formIssues'
import { type Finding, findHosIssues } from './hosIssues'

/** The order in which violations with the same start are recorded. */
const typeOrder: string[] = [
  ViolationTypes.FormManner,
  ViolationTypes.HOSViolation,
  ViolationTypes.HOSPendingViolation,
  ViolationTypes.HOSWarning,
  ViolationTypes.HOSPendingWarning,
]

/**
 * Returns the violations on days that the driver can still edit, sorted by start, and the cycles
 * and shifts that they come from. The logs have to be sorted, from the oldest one to today's.
 */
export function findViolations(
  logs: readonly DailyLog[],
  carrier: LogDay,
  driver: User,
  now: Temporal.Instant,
) {
  const today = logs[logs.length - 1]
  const { startTime } = DailyLog.getSlotForDate(logs, carrier, getFirstEditableDate(logs))
  const windowStart = startTime.epochMilliseconds
  const findBy = (rules: HOSRuleSet) =>
    findHosIssues(rules.populateData(logs, carrier), windowStart, now)

  const rules = HOSRuleSet.get(driver, now)
  const { issues, cycles, shifts } = findBy(rules)
  const formIssues = getEditableLogs(logs)
    .flatMap(log => findFormIssues(log, log === today))
    .map(issue => ({ ...issue, hosRulesRevision: rules.revision }))

  const revision = rules.revisions.find(
    ({ startDateTime: { epochMilliseconds } }) =>
      epochMilliseconds > windowStart && epochMilliseconds <= now.epochMilliseconds,
  )
  const before = revision && HOSRuleSet.get(driver, revision.startDateTime.subtract({ minutes: 1 }))
  const hosIssues =
    before && before.revision !== rules.revision
      ? joinAt(revision.startDateTime.epochMilliseconds, findBy(before).issues, issues)
      : issues
  return { findings: [...hosIssues, ...formIssues].sort(compareFindings), cycles, shifts }
}

/** Joins the findings of one rule set up to a time with those of another from then on. */
function joinAt(time: number, before: readonly Finding[], after: readonly Finding[]) {
  return [
    ...before
      .filter(({ start }) => start < time)
      .map(finding => ({ ...finding, end: Math.min(finding.end, time) })),
    ...after
      .filter(({ end }) => end > time)
      .map(finding => ({ ...finding, start: Math.max(finding.start, time) })),
  ]
}

/** Sorts by start, then by type. Violations that continue come before those that have ended. */
function compareFindings(a: Finding, b: Finding) {
  const goesOn = ({ end }: Finding) => Number(end === Number.POSITIVE_INFINITY)
  return (
    a.start - b.start ||
    typeOrder.indexOf(a.type) - typeOrder.indexOf(b.type) ||
    goesOn(b) - goesOn(a) ||
    (goesOn(a) ? 0 : a.end - b.end)
  )
}
