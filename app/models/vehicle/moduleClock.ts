import { MAX_DEVICE_CLOCK_DRIFT_MS } from '../ApplicationError'
import type { Device } from './Device'
import type { RawData } from './RawData'

/** How a module's clock differs from the phone's, as shown by the module's live records. */
export interface ModuleClock {
  /** How far the module's clock is behind the phone's. Negative if it is ahead. */
  lagMs: number
  /**
   * True if `lagMs` comes from a live record of this connection. Until then, it is the previous
   * value, perhaps of another module.
   */
  isKnown: boolean
  /** The module doesn't know the time, perhaps until it finds satellites. */
  isUnset: boolean
  /** How many records in a row suggest a new lag that is far off. A single one may be corrupted. */
  doubts: number
  /** The phone's clock was set while connected, and the two clocks have been far apart since. */
  wasPhoneSet: boolean
  /** The lag when the backend confirmed the phone's clock, so that the module's must be wrong. */
  wrongLagMs: number | null
  /** Roughly how far the phone's clock is ahead of the backend's. Null if that isn't known. */
  phoneLeadMs: number | null
}

type Timed = Pick<RawData, 'time' | 'receivedAt' | 'isTimedByPhone'>

const minDoubts = 3
/** Lags that differ by less than this count as the same, because records can arrive late. */
const maxDelayMs = 60_000
/** Ignore smaller changes of the lag: modules send whole seconds, and log times must not jitter. */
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

/** Returns what is remembered of a module's clock from its latest connection. */
export function getSavedClock({ deviceInfo }: Device): ModuleClock {
  const lagMs = deviceInfo?.clockLagMs ?? 0
  return { ...unknownClock, lagMs, wrongLagMs: lagMs }
}

/** Updates what is known about the clock with another live record. `last` is the previous one. */
export function followClock(known: ModuleClock, record: Timed, last: Timed | null): ModuleClock {
  const lagMs = getLag(record)
  if (lagMs === null) return { ...known, isUnset: true }
  // After a mere pause between two records, the module's clock would have advanced as well.
  const isSet =
    last !== null && isFar(getReceiptMs(record) - getReceiptMs(last)) && isFar(lagMs - known.lagMs)
  const clock = { ...known, wasPhoneSet: isFar(lagMs) && (known.wasPhoneSet || isSet) }
  const doubts = isFar(lagMs) && !isSameLag(lagMs, clock.lagMs) ? clock.doubts + 1 : 0
  if (doubts > 0 && doubts < minDoubts) return { ...clock, doubts }
  const isSteady = Math.abs(lagMs - clock.lagMs) <= jitterMs
  const reported = { isKnown: true, isUnset: false, doubts: 0 }
  // If the lag changes while connected, one of the clocks was set, and it may have been the
  // phone's.
  const wasSet = known.isKnown && !isSameLag(lagMs, known.lagMs)
  const phoneLeadMs = wasSet ? null : known.phoneLeadMs
  return { ...clock, ...reported, lagMs: isSteady ? clock.lagMs : lagMs, phoneLeadMs }
}

export const isAhead = ({ lagMs }: ModuleClock) => isFarAhead(lagMs)

/** Returns true if one of the clocks must be wrong and the backend hasn't shown yet which one. */
export const isDisputed = (clock: ModuleClock) =>
  (isAhead(clock) || (clock.wasPhoneSet && clock.doubts === 0)) &&
  (clock.wrongLagMs === null || !isSameLag(clock.lagMs, clock.wrongLagMs))

/** Returns true if the module's live records can be recorded. */
export const isSettled = (clock: ModuleClock) =>
  (clock.isKnown || clock.isUnset) && clock.doubts === 0 && !isDisputed(clock)

/** Returns true if the times of records that the module had stored can be interpreted, too. */
export const isProven = (clock: ModuleClock) => clock.isKnown && isSettled(clock)

export const isSameLag = (a: number, b: number) => Math.abs(a - b) <= maxDelayMs

/** Returns true if the record's time is far ahead of the phone's clock. */
export const isFromFuture = (record: Timed) => isFarAhead(getLag(record) ?? 0)

/** Returns true if the record is, or may be, from before the phone connected to the module. */
export const isBeforeLink = ({ lagMs }: ModuleClock, { time }: Timed, { connectedAt }: Device) =>
  !time || !connectedAt || time.epochMilliseconds + lagMs <= connectedAt.epochMilliseconds

/** Returns how far a record's time is behind the phone's clock. Null if the module sent no time. */
export const getLag = (record: Timed) =>
  record.isTimedByPhone || !record.time
    ? null
    : getReceiptMs(record) - record.time.epochMilliseconds

const getReceiptMs = ({ receivedAt }: Timed) => receivedAt?.epochMilliseconds ?? Date.now()

/** Returns true if one of the two clocks must be wrong. The log then uses the phone's clock. */
export const isFar = (lagMs: number) => Math.abs(lagMs) > MAX_DEVICE_CLOCK_DRIFT_MS
const isFarAhead = (lagMs: number) => lagMs < -MAX_DEVICE_CLOCK_DRIFT_MS
