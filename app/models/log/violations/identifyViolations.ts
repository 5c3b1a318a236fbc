import { remember } from 'app/core/remember'
import { toInstant } from 'app/core/time/instant'
import type { Span } from '../../hos/dutyPeriods'
import { pickRuledDriver } from '../../hos/ruledDriver'
import type { User } from '../../profile/User'
import type { DailyLog } from '../DailyLog'
import { Violation } from '../Violation'
import type { Finding } from './hosIssues'

export interface IdentifiedViolation extends Span {
  violation: Violation
}

/** The settings that determine which rules apply. */
const ruleNames = [
  'hosRulesMode',
  'dutyCycleType',
  'vehicleType',
  'exUs30MinuteBreak',
  'exUs24HourCycleReset',
] as const

type Rules = Pick<Violation, (typeof ruleNames)[number]>

/**
 * Turns findings into violations with an ID. Violations that are already in the logs keep theirs.
 */
export function identifyViolations(
  findings: readonly Finding[],
  driver: User,
  logs: readonly DailyLog[],
  createId: (startTime: Temporal.Instant) => string,
): IdentifiedViolation[] {
  // Most findings are already in the logs. Comparing keys saves creating a record for each of them.
  const recorded = new Map(logs.flatMap(log => getInForce(log.violations)))
  const rules = describeRules(driver)
  const keys = findings.map(finding => getKey(finding, finding, rules))
  const others = new Map(recorded)
  for (const key of keys) others.delete(key)

  return findings.map((finding, index) => {
    const { start, end } = finding
    const same = recorded.get(keys[index])
    if (same) return { start, end, violation: same }

    const violation = createViolation(finding, driver)
    const [key, earlier] = [...others].find(([, other]) => other.matches(violation)) ?? []
    // Use each ID only once. Otherwise, two violations would change each other's end at every run.
    if (key) others.delete(key)
    const instanceId = earlier?.instanceId ?? createId(violation.startTime)
    return { start, end, violation: violation.clone({ instanceId }) }
  })
}

const getInForce = remember((violations: readonly Violation[]) =>
  violations
    .filter(violation => !violation.isCleared)
    .map(violation => {
      const start = violation.startTime.epochMilliseconds
      const end = violation.endTime?.epochMilliseconds ?? Number.POSITIVE_INFINITY
      return [getKey(violation, { start, end }, describeRules(violation)), violation] as const
    }),
)

const describeRules = (rules: Rules) => ruleNames.map(name => rules[name]).join()

function getKey(
  issue: Pick<Violation, 'type' | 'subtype' | 'eldEventSeqNo' | 'hosRulesRevision'>,
  { start, end }: Span,
  rules: string,
) {
  const { type, subtype, eldEventSeqNo, hosRulesRevision } = issue
  return `${type} ${subtype} ${eldEventSeqNo} ${hosRulesRevision} ${start} ${end} ${rules}`
}

/** Creates a violation. The caller adds its ID. */
function createViolation({ start, end, ...finding }: Finding, driver: User) {
  return new Violation({
    instanceId: '',
    ...pickRuledDriver(driver),
    ...finding,
    startTime: toInstant(start),
    endTime: end === Number.POSITIVE_INFINITY ? null : toInstant(end),
    isCleared: false,
  })
}
