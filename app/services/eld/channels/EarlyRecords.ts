import { withReliableTime } from 'app/models/log/logClock'
import type { RawData } from 'app/models/ModelRegistry'
import { findMotion, type Motion } from 'app/models/vehicle/motion'
import { RawDataType } from 'app/models/vehicle/RawData'

/** How often to keep a record that contains nothing new. */
const intervalMs = 60_000

/**
 * Keeps what a module streams until the driver has said which truck it is in. That can take hours,
 * so only changes of the motion or the engine are kept in full. The log comes out the same.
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

  /** Returns the records, oldest first, and removes them. */
  take() {
    const { records } = this
    this.records = []
    return records
  }
}

const getTime = (record?: RawData) =>
  record ? withReliableTime(record).time!.epochMilliseconds : 0
