import { MAX_BACKEND_CLOCK_DRIFT_MS, MAX_DEVICE_CLOCK_DRIFT_MS } from 'app/models/ApplicationError'
import type { RawData } from 'app/models/ModelRegistry'
import { getLag, isAhead, isDisputed, type ModuleClock } from 'app/models/vehicle/moduleClock'
import type { BackendPing } from 'app/reducers/app'

/** What there is to compare the phone's clock with. */
export interface ClockEvidence {
  /** What the phone's clock shows, and for how long the application has run by another one. */
  nowMs: number
  uptimeMs: number
  lastStreamedRecord: RawData | null
  moduleClock: ModuleClock
  lastBackendPing: BackendPing | null
  /** How old a comparison may be. */
  maxAgeMs: number
}

interface Judgement {
  /** "unproven" when nothing speaks against the clock, but nothing recent for it either. */
  verdict: 'right' | 'wrong' | 'unproven' | 'module wrong'
  /** For developers. */
  reason: string
  /** Whether another answer of the back-end could change it. */
  isOpen: boolean
}

/** In the phone's own time zone. */
const earliestTime = '2020-01-01T00:00:00'
/** By so much phones correct their clocks by themselves. */
const maxSetBackMs = 60_000

/** Whether the phone's clock is right, as far as module and back-end have told. */
export function judgeClock(evidence: ClockEvidence): Judgement {
  const { nowMs, moduleClock, lastBackendPing: ping } = evidence
  if (nowMs < Date.parse(earliestTime))
    return { verdict: 'wrong', reason: 'the time is older than the threshold', isOpen: false }
  if (isConfirmedByModule(evidence))
    return { verdict: 'right', reason: 'a streamed record agrees', isOpen: false }

  // The module's clock or the phone's: only the back-end can tell.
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
  // One from the future was received by another clock than that of now.
  const ageMs = Math.abs(nowMs - record.receivedAt.epochMilliseconds)
  const isAlike = -MAX_DEVICE_CLOCK_DRIFT_MS <= lagMs && lagMs < MAX_DEVICE_CLOCK_DRIFT_MS
  return ageMs < maxAgeMs && (isAlike || isAhead(moduleClock))
}

/** A comparison says nothing about a clock that was set back after it. */
function isRecent(ping: BackendPing, { nowMs, uptimeMs, maxAgeMs }: ClockEvidence) {
  const ageMs = nowMs - ping.systemTime.epochMilliseconds
  const wasSetBack = uptimeMs - ping.uptimeMs - ageMs > maxSetBackMs
  return !wasSetBack && ageMs <= maxAgeMs
}
