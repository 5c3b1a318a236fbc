import type { User } from '../../profile/User'
import { DailyLog } from '../DailyLog'
import { AddViolation, UpdateViolation } from '../DailyLogEvents'
import type { LogDay } from '../LogDate'
import { getEditableLogs } from './editableLogs'
import type { Finding } from './hosIssues'
import { type IdentifiedViolation, identifyViolations } from './identifyViolations'

/**
 * Returns the events that update the violations in a driver's logs to match what was found. A
 * violation has the same ID in every log that it extends into. If it no longer applies, it stays in
 * the log, but is marked as cleared.
 */
export function recordViolations(
  logs: readonly DailyLog[],
  carrier: LogDay,
  driver: User,
  findings: readonly Finding[],
) {
  const editableLogs = getEditableLogs(logs)
  const createId = createIdMaker(logs, carrier)
  const violations = identifyViolations(findings, driver, editableLogs, createId)
  return editableLogs.flatMap(log => {
    const [start, end] = [log.startTime.epochMilliseconds, log.endTime.epochMilliseconds]
    // A violation without a duration at the very start of a day belongs to that day.
    const current = violations.filter(
      violation => violation.start < end && (violation.end > start || violation.start >= start),
    )
    return [...updateRecorded(log, current), ...addMissing(log, current)]
  })
}

function updateRecorded(
  { date, violations }: DailyLog,
  current: readonly IdentifiedViolation[],
): UpdateViolation[] {
  return violations.flatMap(({ instanceId, endTime, isCleared }) => {
    const same = current.find(({ violation }) => violation.instanceId === instanceId)
    const newEnd = same?.violation.endTime
    const hasEnded = newEnd && newEnd.epochMilliseconds !== endTime?.epochMilliseconds
    if (same ? !hasEnded : isCleared) return []
    const change = same ? { endTime: newEnd } : { isCleared: true }
    const payload = new UpdateViolation.Payload({ instanceId, ...change })
    return [new UpdateViolation({ date, payload })]
  })
}

function addMissing(
  { date, violations }: DailyLog,
  current: readonly IdentifiedViolation[],
): AddViolation[] {
  return current
    .filter(({ violation: { instanceId } }) => violations.every(v => v.instanceId !== instanceId))
    .map(({ violation }) => {
      const payload = new AddViolation.Payload(violation.toEventPayload())
      return new AddViolation({ date, payload })
    })
}

/**
 * Returns a function that creates IDs such as "2024-03-05:3": the date of the start, and the next
 * number that isn't in any log yet.
 */
function createIdMaker(logs: readonly DailyLog[], carrier: LogDay) {
  const lastNumbers: Record<string, number> = {}
  const findLastNumber = (date: string) => {
    const ids = logs.flatMap(log => log.violations).map(({ instanceId }) => instanceId.split(':'))
    return Math.max(0, ...ids.filter(id => id[0] === date).map(id => Number(id[1])))
  }
  return (startTime: Temporal.Instant) => {
    const date = DailyLog.getDateForTime(logs, carrier, startTime)
    lastNumbers[date] = (lastNumbers[date] ?? findLastNumber(date)) + 1
    return `${date}:${lastNumbers[date]}`
  }
}
