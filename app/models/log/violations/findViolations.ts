import { HOSRuleSet } from '../../hos'
import type { User } from '../../profile/User'
import { DailyLog } from '../DailyLog'
import type { LogDay } from '../LogDate'
import { ViolationTypes } from '../violationConstants'
import { getEditableLogs, getFirstEditableDate } from './editableLogs'
import { findFormIssues } from './formIssues'
import { type Finding, findHosIssues } from './hosIssues'

/** In which order what starts at the same time is recorded. */
const typeOrder: string[] = [
  ViolationTypes.FormManner,
  ViolationTypes.HOSViolation,
  ViolationTypes.HOSPendingViolation,
  ViolationTypes.HOSWarning,
  ViolationTypes.HOSPendingWarning,
]

/**
 * The violations of the days that the driver may still edit, in the order of their start, with the
 * cycles and shifts they come from. The logs come oldest first, up to today's.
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

/** What one rule set finds up to a time, and what another finds from then on. */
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

/** What goes on comes before what has ended. */
function compareFindings(a: Finding, b: Finding) {
  const goesOn = ({ end }: Finding) => Number(end === Number.POSITIVE_INFINITY)
  return (
    a.start - b.start ||
    typeOrder.indexOf(a.type) - typeOrder.indexOf(b.type) ||
    goesOn(b) - goesOn(a) ||
    (goesOn(a) ? 0 : a.end - b.end)
  )
}
