import type { DailyLog } from './DailyLog'
import { isStatusChange } from './dailyLogUtils'
import type { ELDEvent } from './ELDEvents'
import { EventType } from './eldEventCodes'
import { followsLast } from './logClock'

/** A driver's logs, oldest first. */
type DailyLogs = readonly DailyLog[]

/** How far the log's current time may go back because a record from the module arrived late. */
const maxStepMs = 60_000

/**
 * Returns the start of a status that the driver chooses now, by the log's clock. If that is before
 * the last status, which another clock has timed, or in a signed day, the phone's clock counts.
 */
export const getStatusTime = (logs: DailyLogs, logNow: Temporal.Instant) =>
  pickNow(logs, logNow, findLast(logs, isStatusChange))

/**
 * Returns the time for any other event that happens now, by the log's clock or the phone's. If that
 * is still before the last event or in a signed day, the phone's clock is behind. The new event
 * then gets the time of the last event in the newest log.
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

/**
 * Returns true if an earlier day that includes or follows the time is signed, and therefore closed.
 */
const isSigned = (logs: DailyLogs, { epochMilliseconds }: Temporal.Instant) =>
  logs.slice(0, -1).some(log => log.isSigned && epochMilliseconds < log.endTime.epochMilliseconds)

/** Signatures are timed by the phone's clock, so their times may be out of order. */
const isInOrder = ({ eventType }: ELDEvent) => eventType !== EventType.DriverCertification

function findLast(logs: DailyLogs, test: (event: ELDEvent) => boolean) {
  const log = logs.findLast(({ activeEldEvents }) => activeEldEvents.some(test))
  return log?.activeEldEvents.findLast(test)
}
