import { MAX_BACKEND_CLOCK_DRIFT_MS, MAX_DEVICE_CLOCK_DRIFT_MS } from 'app/models/ApplicationError'
import type { RawData } from 'app/models/ModelRegistry'
import { getLag, isAhead, isDisputed, type ModuleClock } from 'app/models/vehicle/moduleClock'
import type { BackendPing } from 'app/reducers/app'

/** What the phone's clock can be compared with. */
export interface ClockEvidence {
  /** The time on the phone's clock, and the app's uptime by a clock that can't be set. */
  nowMs: number
  uptimeMs: number
  lastStreamedRecord: RawData | null
  moduleClock: ModuleClock
  lastBackendPing: BackendPing | null
  /** The maximum age of a comparison. */
  maxAgeMs: number
}

interface ClockEvaluation {
  /**
   * "unproven" means that nothing speaks against the clock, but nothing recent confirms it either.
   */
  verdict: 'right' | 'wrong' | 'unproven' | 'module wrong'
  /** Logged for developers. */
  reason: string
  /** True if another response from the backend could change the verdict. */
  isOpen: boolean
}

/** If the phone shows an earlier time, its clock is wrong. In the phone's time zone. */
const earliestTime = '2020-01-01T00:00:00'
/** Phones correct their clocks automatically by up to this much. */
const maxSetBackMs = 60_000

/**
 * Decides whether the phone's clock is right, based on the times from the module and the backend.
 */
export function evaluateClock(evidence: ClockEvidence): ClockEvaluation {
  const { nowMs, moduleClock, lastBackendPing: ping } = evidence
  if (nowMs < Date.parse(earliestTime))
    return { verdict: 'wrong', reason: 'the time is older than the threshold', isOpen: false }
  if (isConfirmedByModule(evidence))
    return { verdict: 'right', reason: 'a streamed record agrees', isOpen: false }

  // Either the module's clock or the phone's is wrong. Only the backend can show which.
  const isOneWrong = isDisputed(moduleClock)
  const unproven = isOneWrong ? 'wrong' : 'unproven'
  if (!ping) return { verdict: unproven, reason: 'nothing to compare it with', isOpen: true }
  const leadMs = ping.systemTime.epochMilliseconds - ping.backendTime.epochMilliseconds
  if (Math.abs(leadMs) > MAX_BACKEND_CLOCK_DRIFT_MS)
    return { verdict: 'wrong', reason: `backend ping diff=${leadMs}`, isOpen: true }
  if (!isRecent(ping, evidence))
    return { verdict: unproven, reason: 'the backend ping is too old', isOpen: true }
  const verdict = isOneWrong ? 'module wrong' : 'right'
  return { verdict, reason: `backend ping diff=${leadMs}`, isOpen: false }
}

function isConfirmedByModule(evidence: ClockEvidence) {
  const { nowMs, lastStreamedRecord: record, moduleClock, maxAgeMs } = evidence
  const lagMs = record && getLag(record)
  if (!record?.receivedAt || lagMs === null || isDisputed(moduleClock)) return false
  // If the record seems to come from the future, the phone's clock was changed after it arrived.
  const ageMs = Math.abs(nowMs - record.receivedAt.epochMilliseconds)
  const isAlike = -MAX_DEVICE_CLOCK_DRIFT_MS <= lagMs && lagMs < MAX_DEVICE_CLOCK_DRIFT_MS
  return ageMs < maxAgeMs && (isAlike || isAhead(moduleClock))
}

/** Returns false if the comparison is too old, or if the phone's clock was set back after it. */
function isRecent(ping: BackendPing, { nowMs, uptimeMs, maxAgeMs }: ClockEvidence) {
  const ageMs = nowMs - ping.systemTime.epochMilliseconds
  const wasSetBack = uptimeMs - ping.uptimeMs - ageMs > maxSetBackMs
  return !wasSetBack && ageMs <= maxAgeMs
}
