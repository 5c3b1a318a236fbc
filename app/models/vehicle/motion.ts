import { type RawData, RawDataType } from './RawData'

/** In km/h, about 5 mph: what the law allows at most (49 CFR 395, subpart B, appendix A, 4.3.1.2). */
export const minMovingSpeed = 8
export const minRunningRpm = 50
/** Whoever stands for 3 seconds has stopped, by the same rule. */
const maxHaltMs = 2900
/** Whoever stands this long no longer drives: 49 CFR 395, subpart B, appendix A, 4.4.1.2. */
export const driveEndingHaltMs = 300_000

/** What the last records told; null as long as none did. */
export interface Motion {
  isMoving: boolean | null
  stoppedSince: Temporal.Instant | null
}

/** Whether a truck moves, and since when it has stood still while it still counts as moving. */
export function findMotion(record: RawData, { isMoving, stoppedSince }: Motion) {
  if (record.inMotion !== null) return [record.inMotion, stoppedSince] as const
  if (record.type === RawDataType.MotionStart) return [true, null] as const
  if (record.type === RawDataType.MotionStop) return [false, null] as const
  return calculateMotionStatus(record, isMoving, stoppedSince)
}

/** The same by the speed alone. */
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
