import { type RawData, RawDataType } from './RawData'

/**
 * A truck that is faster than this is moving. In km/h, about 5 mph: the law allows no higher limit
 * (49 CFR 395, subpart B, appendix A, 4.3.1.2).
 */
export const minMovingSpeed = 8
export const minRunningRpm = 50
/** By the same rule, a truck has stopped once it has been standing still for 3 seconds. */
const maxHaltMs = 2900
/** Driving ends after the truck has been stopped for this long (appendix A, 4.4.1.2). */
export const driveEndingHaltMs = 300_000

/** What the latest records have shown. Null until a record shows it. */
export interface Motion {
  isMoving: boolean | null
  stoppedSince: Temporal.Instant | null
}

/** Returns whether the truck counts as moving and, if it does, since when it has been still. */
export function findMotion(record: RawData, { isMoving, stoppedSince }: Motion) {
  if (record.inMotion !== null) return [record.inMotion, stoppedSince] as const
  if (record.type === RawDataType.MotionStart) return [true, null] as const
  if (record.type === RawDataType.MotionStop) return [false, null] as const
  return calculateMotionStatus(record, isMoving, stoppedSince)
}

/** Like `findMotion`, but only by the speed. */
export function calculateMotionStatus(
  { speed, time }: RawData,
  wasMoving: boolean | null,
  stoppedSince: Temporal.Instant | null,
): [isMoving: boolean, stoppedSince: Temporal.Instant | null] {
  if (!wasMoving) return [speed !== null && speed > minMovingSpeed, stoppedSince]
  if (speed !== null && speed > 0) return [true, null]
  const since = stoppedSince ?? time
  const haltMs = since && time ? time.epochMilliseconds - since.epochMilliseconds : 0
  return haltMs > maxHaltMs ? [false, null] : [true, since]
}
