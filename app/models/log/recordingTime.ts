import type { DailyLog } from './DailyLog'
import { isStatusChange } from './dailyLogUtils'
import type { ELDEvent } from './ELDEvents'
import { EventType } from './eldEventCodes'
import { followsLast } from './logClock'

/** A driver's logs, oldest first. */
type DailyLogs = readonly DailyLog[]

/** So far the log's now goes back when a record of the module comes late. */
const maxStepMs = 60_000

/**
 * When a status begins that the driver chooses now. By the log's clock that can be before the last one,
 * which another clock has timed, or in a signed day: then the phone's clock counts.
 */
export const getStatusTime = (logs: DailyLogs, logNow: Temporal.Instant) =>
  pickNow(logs, logNow, findLast(logs, isStatusChange))

/**
 * The same for what else is recorded as happening now. If it would still come before the last event, or
 * into a signed day, the phone is behind, and it follows the last event of the newest log.
 */
export function getRecordingTime(logs: DailyLogs, logNow: Temporal.Instant): Temporal.Instant {
  const last = findLast(logs, isInOrder)
  const now = pickNow(logs, logNow, last)
  if (!isSigned(logs, now) && !followsLast(getLead(last, now))) return now
  const newest = logs.at(-1)!
  return newest.activeEldEvents.findLast(isInOrder)?.eventDateTime ?? newest.startTime
}

function pickNow(logs: DailyLogs, logNow: Temporal.Instant, last?: ELDEvent) {
  const isTooEarly = getLead(last, logNow) > maxStepMs || isSigned(logs, logNow)
  return isTooEarly ? Temporal.Now.instant() : logNow
}

const getLead = (event: ELDEvent | undefined, { epochMilliseconds }: Temporal.Instant) =>
  event ? event.eventDateTime.epochMilliseconds - epochMilliseconds : 0

/** A signed day is over. */
const isSigned = (logs: DailyLogs, { epochMilliseconds }: Temporal.Instant) =>
  logs.slice(0, -1).some(log => log.isSigned && epochMilliseconds < log.endTime.epochMilliseconds)

/** Signatures have the phone's time. */
const isInOrder = ({ eventType }: ELDEvent) => eventType !== EventType.DriverCertification

function findLast(logs: DailyLogs, test: (event: ELDEvent) => boolean) {
  const log = logs.findLast(({ activeEldEvents }) => activeEldEvents.some(test))
  return log?.activeEldEvents.findLast(test)
}
