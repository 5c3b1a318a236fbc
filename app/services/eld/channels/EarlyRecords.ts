import { withReliableTime } from 'app/models/log/logClock'
import type { RawData } from 'app/models/ModelRegistry'
import { findMotion, type Motion } from 'app/models/vehicle/motion'
import { RawDataType } from 'app/models/vehicle/RawData'

/** So often a record is kept that tells nothing new. */
const intervalMs = 60_000

/**
 * What a module streams before it is known which truck it is in. The driver may take hours to say, so
 * only what changes the motion or the engine is kept in full: the log comes out the same.
 */
export class EarlyRecords {
  private records: RawData[] = []
  private motion: Motion = { isMoving: null, stoppedSince: null }

  add(record: RawData) {
    const last = this.records.at(-1)
    const before = this.motion
    const [isMoving, stoppedSince] = findMotion(withReliableTime(record), before)
    this.motion = { isMoving, stoppedSince }
    const isNews =
      isMoving !== before.isMoving ||
      stoppedSince !== before.stoppedSince ||
      record.type !== RawDataType.Partial ||
      record.engineRunning !== last?.engineRunning
    if (isNews || getTime(record) - getTime(last) >= intervalMs) this.records.push(record)
  }

  /** Gives them once, the oldest first. */
  take() {
    const { records } = this
    this.records = []
    return records
  }
}

const getTime = (record?: RawData) =>
  record ? withReliableTime(record).time!.epochMilliseconds : 0
