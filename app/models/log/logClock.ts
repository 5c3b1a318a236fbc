import { toInstant } from 'app/core/time/instant'
import { MAX_DEVICE_CLOCK_DRIFT_MS } from '../ApplicationError'
import {
  getLag,
  isDisputed,
  isFar,
  isFromFuture,
  isSameLag,
  type ModuleClock,
  unknownClock,
} from '../vehicle/moduleClock'
import type { RawData } from '../vehicle/RawData'

/** The values of a module's clock that the log still needs after the module has disconnected. */
export type LogLag = Pick<ModuleClock, 'lagMs' | 'phoneLeadMs'>

/**
 * Returns the log's current time. It follows the clock of the latest connected module, unless that
 * clock is far from the phone's. Everything that is recorded in the log as happening now gets this
 * time, and the hours left are calculated up to it.
 */
export const getLogNow = ({ device }: { device: { moduleClock: ModuleClock } }) =>
  toLogTime(device.moduleClock, Temporal.Now.instant())

/** Converts a time of the phone's clock to the log's time. */
export const toLogTime = (clock: ModuleClock, time: Temporal.Instant) =>
  time.subtract({ milliseconds: getLogLag(clock) })

/** Returns how many milliseconds the log's time is behind the phone's. */
export const getLogLag = ({ lagMs }: ModuleClock) =>
  isFar(lagMs) || isSameLag(lagMs, 0) ? 0 : lagMs

/**
 * Returns true if a new event has to take the time of the last one, which is `leadMs` ahead. The
 * last event was timed by another clock, and an earlier event would have no effect. If the lead is
 * more than half an hour, the other clock was wrong, and this one may be right.
 */
export const followsLast = (leadMs: number) => leadMs > 0 && leadMs <= MAX_DEVICE_CLOCK_DRIFT_MS

/**
 * Returns a live record with a time that the log can use. If the module's time is missing or far
 * off, the record gets the time when it arrived.
 */
export function withReliableTime(record: RawData, clock = unknownClock): RawData {
  const lagMs = getLag(record)
  if (lagMs !== null && !isFar(lagMs)) return record
  return record.clone({ time: toLogTime(clock, record.receivedAt ?? toInstant(Date.now())) })
}

/** Returns a record that the module had stored, with the time that the log uses. */
export function withLogTime(clock: ModuleClock, record: RawData): RawData {
  const milliseconds = getCorrection(clock)
  if (milliseconds === 0 || !record.time) return record
  const corrected = record.clone({ time: record.time.add({ milliseconds }) })
  // If the corrected time is in the future, the module's clock was different when it stored the
  // record.
  return isFromFuture(corrected) ? record : corrected
}

/** Returns how many milliseconds the log adds to the times of the module's stored records. */
export const getCorrection = (clock: ModuleClock) =>
  isFar(clock.lagMs) && !isDisputed(clock) ? clock.lagMs : 0

/**
 * Returns the clock to assume for the next module. Until that module reports its time, the log
 * continues with the time of the previous one.
 */
export const forNextModule = (last: ModuleClock): ModuleClock => ({
  ...unknownClock,
  lagMs: getLogLag(last),
  phoneLeadMs: last.phoneLeadMs,
})

/**
 * Updates the module's clock after a response from the backend has shown how far the phone is
 * ahead. Without a module, only this shows that the phone's clock was set, for example by its
 * network. The log's time must not jump along with it.
 */
export function followPhone(clock: ModuleClock, phoneLeadMs: number, isLinked: boolean) {
  const lastMs = clock.phoneLeadMs
  if (lastMs !== null && isSameLag(phoneLeadMs, lastMs)) return clock
  const goesWithPhone = isLinked || lastMs === null || getLogLag(clock) === 0
  const lagMs = goesWithPhone ? clock.lagMs : clock.lagMs + phoneLeadMs - lastMs
  return { ...clock, phoneLeadMs, lagMs }
}
