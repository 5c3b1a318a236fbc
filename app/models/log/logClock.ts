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

/** What the log needs of a module's clock without the module. */
export type LogLag = Pick<ModuleClock, 'lagMs' | 'phoneLeadMs'>

/**
 * The present time as the log has it: by the clock of the module that was connected last, unless that is
 * far from the phone's. All that is recorded in the log as happening now has this time, and the hours
 * left are counted up to it.
 */
export const getLogNow = ({ device }: { device: { moduleClock: ModuleClock } }) =>
  toLogTime(device.moduleClock, Temporal.Now.instant())

/** A time of the phone, as the log has it. */
export const toLogTime = (clock: ModuleClock, time: Temporal.Instant) =>
  time.subtract({ milliseconds: getLogLag(clock) })

/** How far the log is behind the phone. */
export const getLogLag = ({ lagMs }: ModuleClock) =>
  isFar(lagMs) || isSameLag(lagMs, 0) ? 0 : lagMs

/**
 * Whether what happens now counts from the last event, which is so far ahead of it: that was timed by
 * another clock, and before it nothing would change. More than half an hour ahead, that clock was wrong,
 * and this one may be right.
 */
export const followsLast = (leadMs: number) => leadMs > 0 && leadMs <= MAX_DEVICE_CLOCK_DRIFT_MS

/** A live record as the log takes it: with a time that is far off, it happened when it arrived. */
export function withReliableTime(record: RawData, clock = unknownClock): RawData {
  const lagMs = getLag(record)
  if (lagMs !== null && !isFar(lagMs)) return record
  return record.clone({ time: toLogTime(clock, record.receivedAt ?? toInstant(Date.now())) })
}

/** The same for a record that the module had stored. */
export function withLogTime(clock: ModuleClock, record: RawData): RawData {
  const milliseconds = getCorrection(clock)
  if (milliseconds === 0 || !record.time) return record
  const corrected = record.clone({ time: record.time.add({ milliseconds }) })
  // The clock was another one then.
  return isFromFuture(corrected) ? record : corrected
}

/** What the log adds to the times of the module. */
export const getCorrection = (clock: ModuleClock) =>
  isFar(clock.lagMs) && !isDisputed(clock) ? clock.lagMs : 0

/** The next module may be another one: until it tells its time, the log goes on by that of the last. */
export const forNextModule = (last: ModuleClock): ModuleClock => ({
  ...unknownClock,
  lagMs: getLogLag(last),
  phoneLeadMs: last.phoneLeadMs,
})

/**
 * What is known of the clock after an answer of the back-end. Without a module only that shows that the
 * phone's clock was set, such as by its network: the log's time must not go with it.
 */
export function followPhone(clock: ModuleClock, phoneLeadMs: number, isLinked: boolean) {
  const lastMs = clock.phoneLeadMs
  if (lastMs !== null && isSameLag(phoneLeadMs, lastMs)) return clock
  const goesWithPhone = isLinked || lastMs === null || getLogLag(clock) === 0
  const lagMs = goesWithPhone ? clock.lagMs : clock.lagMs + phoneLeadMs - lastMs
  return { ...clock, phoneLeadMs, lagMs }
}
