import type { DSBlock } from '../DSHistory'
import { DutyClock } from './DutyClock'
import { type DutyPeriod, findLastUpTo, isDriving, isWork, type Run } from './dutyPeriods'

/** A driver's duty statuses up to now, oldest first; the last one goes on. */
export class DutyRecord {
  readonly periods: readonly DutyPeriod[]
  readonly work: DutyClock
  readonly driving: DutyClock
  private readonly starts: readonly number[]

  constructor(
    readonly blocks: readonly DSBlock[],
    readonly now: number,
  ) {
    const starts = blocks.map(block => block.startTime.epochMilliseconds)
    this.starts = starts
    this.periods = blocks.map(({ dutyStatus }, index) => ({
      dutyStatus,
      start: starts[index],
      end: starts[index + 1] ?? Math.max(starts[index], now),
    }))
    this.work = new DutyClock(this.periods, starts, isWork)
    this.driving = new DutyClock(this.periods, starts, isDriving)
  }

  isCurrent(run: Run) {
    return run.to === this.periods.length
  }

  /** The blocks that start at or after one time and before another. */
  getBlocksBetween(from: number, to: number) {
    const indexAt = (time: number) => findLastUpTo(this.starts, time - 1) + 1
    return this.blocks.slice(indexAt(from), indexAt(to))
  }
}
