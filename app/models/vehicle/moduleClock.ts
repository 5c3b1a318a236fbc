import { toInstant } from 'app/core/time/instant'
import { MAX_DEVICE_CLOCK_DRIFT_MS } from '../ApplicationError'
import type { Device } from './Device'
import type { RawData } from './RawData'

/**
 * How the clock of a module stands to that of the phone, as its live records show. The log has what a
 * module tells by the time of the module, unless the two are far apart: then by that of the phone.
 */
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

/** What the log needs of it without a module. */
export type LogLag = Pick<ModuleClock, 'lagMs' | 'phoneLeadMs'>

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

/** The next module may be another one: until it tells its time, the log goes on by that of the last. */
export const forNextModule = (last: ModuleClock): ModuleClock => ({
  ...unknownClock,
  lagMs: getLogLag(last),
  phoneLeadMs: last.phoneLeadMs,
})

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

/**
 * The same after an answer of the back-end. Without a module only that shows that the phone's clock was
 * set, such as by its network: the log's time must not go with it.
 */
export function followPhone(clock: ModuleClock, phoneLeadMs: number, isLinked: boolean) {
  const lastMs = clock.phoneLeadMs
  if (lastMs !== null && isSameLag(phoneLeadMs, lastMs)) return clock
  const goesWithPhone = isLinked || lastMs === null || getLogLag(clock) === 0
  const lagMs = goesWithPhone ? clock.lagMs : clock.lagMs + phoneLeadMs - lastMs
  return { ...clock, phoneLeadMs, lagMs }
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

/** What the log adds to the times of the module. */
export const getCorrection = (clock: ModuleClock) =>
  isFar(clock.lagMs) && !isDisputed(clock) ? clock.lagMs : 0

/**
 * The present time as the log has it: by the clock of the module that was connected last. All that is
 * recorded in the log as happening now has this time, and the hours left are counted up to it.
 */
export const getLogNow = ({ device }: { device: { moduleClock: ModuleClock } }) =>
  toLogTime(device.moduleClock, Temporal.Now.instant())

/** A time of the phone, as the log has it. */
export const toLogTime = (clock: ModuleClock, time: Temporal.Instant) =>
  time.subtract({ milliseconds: getLogLag(clock) })

/** How far the log is behind the phone. */
export const getLogLag = ({ lagMs }: ModuleClock) =>
  isFar(lagMs) || isSameLag(lagMs, 0) ? 0 : lagMs

/** A live record as the log takes it: with a time that is far off, it happened when it arrived. */
export function withReliableTime(record: RawData, clock = unknownClock): RawData {
  const lagMs = getLag(record)
  if (lagMs !== null && !isFar(lagMs)) return record
  const receivedAt = toInstant(getReceiptMs(record))
  return record.clone({ time: toLogTime(clock, receivedAt) })
}

/** The same for a record that the module had stored. */
export function withLogTime(clock: ModuleClock, record: RawData): RawData {
  const milliseconds = getCorrection(clock)
  if (milliseconds === 0 || !record.time) return record
  const corrected = record.clone({ time: record.time.add({ milliseconds }) })
  // The clock was another one then.
  return isFromFuture(corrected) ? record : corrected
}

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

const isFar = (lagMs: number) => Math.abs(lagMs) > MAX_DEVICE_CLOCK_DRIFT_MS
const isFarAhead = (lagMs: number) => lagMs < -MAX_DEVICE_CLOCK_DRIFT_MS
