import { MAX_DEVICE_CLOCK_DRIFT_MS } from '../ApplicationError'
import type { Device } from './Device'
import type { RawData } from './RawData'

/** How the clock of a module stands to that of the phone, as its live records show. */
export interface ModuleClock {
  /** How far it is behind, or ahead if negative. */
  lagMs: number
  /**
   * Whether a live record of this connection has told so. Until then it is taken to be as before, perhaps
   * that of another module.
   */
  isKnown: boolean
  /** The module has no time to tell, perhaps until it finds satellites. */
  isUnset: boolean
  /** So many records in a row say that it is suddenly far off. One alone may be garbled. */
  doubts: number
  /** The phone's clock was set on this connection, and the two are far apart since. */
  wasPhoneSet: boolean
  /** How far it was behind when the back-end found the phone's clock right. */
  wrongLagMs: number | null
  /** How far the phone is ahead of the back-end, about; null if that isn't known. */
  phoneLeadMs: number | null
}

type Timed = Pick<RawData, 'time' | 'receivedAt' | 'isTimedByPhone'>

const minDoubts = 3
/** Records can come late. */
const maxDelayMs = 60_000
/** Modules tell whole seconds. The log's seconds must not go back and forth with that. */
const jitterMs = 2000

export const unknownClock: ModuleClock = {
  lagMs: 0,
  isKnown: false,
  isUnset: false,
  doubts: 0,
  wasPhoneSet: false,
  wrongLagMs: null,
  phoneLeadMs: null,
}

/** The clock of a module that is not connected, as it was. */
export function recallClock({ deviceInfo }: Device): ModuleClock {
  const lagMs = deviceInfo?.clockLagMs ?? 0
  return { ...unknownClock, lagMs, wrongLagMs: lagMs }
}

/** What is known of the clock after one more live record. `last` is the one before it. */
export function followClock(known: ModuleClock, record: Timed, last: Timed | null): ModuleClock {
  const lagMs = getLag(record)
  if (lagMs === null) return { ...known, isUnset: true }
  // During a mere pause the module's clock goes on as well.
  const isSet =
    last !== null && isFar(getReceiptMs(record) - getReceiptMs(last)) && isFar(lagMs - known.lagMs)
  const clock = { ...known, wasPhoneSet: isFar(lagMs) && (known.wasPhoneSet || isSet) }
  const doubts = isFar(lagMs) && !isSameLag(lagMs, clock.lagMs) ? clock.doubts + 1 : 0
  if (doubts > 0 && doubts < minDoubts) return { ...clock, doubts }
  const isSteady = Math.abs(lagMs - clock.lagMs) <= jitterMs
  const told = { isKnown: true, isUnset: false, doubts: 0 }
  // On a link one of the clocks was set, perhaps the phone's.
  const wasSet = known.isKnown && !isSameLag(lagMs, known.lagMs)
  const phoneLeadMs = wasSet ? null : known.phoneLeadMs
  return { ...clock, ...told, lagMs: isSteady ? clock.lagMs : lagMs, phoneLeadMs }
}

export const isAhead = ({ lagMs }: ModuleClock) => isFarAhead(lagMs)

/** One of the two clocks must be wrong, and the back-end hasn't said yet which. */
export const isDisputed = (clock: ModuleClock) =>
  (isAhead(clock) || (clock.wasPhoneSet && clock.doubts === 0)) &&
  (clock.wrongLagMs === null || !isSameLag(clock.lagMs, clock.wrongLagMs))

/** Whether what the module tells live can be recorded. */
export const isSettled = (clock: ModuleClock) =>
  (clock.isKnown || clock.isUnset) && clock.doubts === 0 && !isDisputed(clock)

/** Whether it is known, too, how the times of what the module had stored are to be taken. */
export const isProven = (clock: ModuleClock) => clock.isKnown && isSettled(clock)

export const isSameLag = (a: number, b: number) => Math.abs(a - b) <= maxDelayMs

/** Far ahead of the phone's clock. */
export const isFromFuture = (record: Timed) => isFarAhead(getLag(record) ?? 0)

/** Whether the module had stored a record before the phone was connected, or can't tell. */
export const isBeforeLink = ({ lagMs }: ModuleClock, { time }: Timed, { connectedAt }: Device) =>
  !time || !connectedAt || time.epochMilliseconds + lagMs <= connectedAt.epochMilliseconds

/** Null without a time of the module. */
export const getLag = (record: Timed) =>
  record.isTimedByPhone || !record.time
    ? null
    : getReceiptMs(record) - record.time.epochMilliseconds

const getReceiptMs = ({ receivedAt }: Timed) => receivedAt?.epochMilliseconds ?? Date.now()

/** So far apart that one of the two clocks is wrong. The log then goes by that of the phone. */
export const isFar = (lagMs: number) => Math.abs(lagMs) > MAX_DEVICE_CLOCK_DRIFT_MS
const isFarAhead = (lagMs: number) => lagMs < -MAX_DEVICE_CLOCK_DRIFT_MS
