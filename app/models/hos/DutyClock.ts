import { type DutyPeriod, lengthOf, truncatedDiff } from './dutyPeriods'

/** A clock that runs only during the periods whose duty status passes the test. */
export class DutyClock {
  /** How many seconds the clock shows at the start of each period. */
  private readonly readings: number[] = []

  constructor(
    private readonly periods: readonly DutyPeriod[],
    private readonly test: (dutyStatus: number) => boolean,
  ) {
    let seconds = 0
    for (const period of periods) {
      this.readings.push(seconds)
      if (test(period.dutyStatus)) seconds += lengthOf(period)
    }
  }

  /** Returns how many seconds the clock runs between two times. */
  count(from: number, to: number): number {
    return this.read(to) - this.read(from)
  }

  /**
   * Returns when the clock has run for `limit` seconds since `from`, or null if it doesn't run
   * longer than that before `to`.
   */
  findPassing(limit: number, from: number, to: number): number | null {
    const reading = this.read(from) + limit
    if (this.read(to) <= reading) return null
    const index = this.findLast(index => this.readings[index] <= reading)
    return this.periods[index].start + (reading - this.readings[index]) * 1000
  }

  private read(time: number) {
    const index = this.findLast(index => this.periods[index].start <= time)
    const { dutyStatus, start, end } = this.periods[index]
    const seconds = this.test(dutyStatus) ? truncatedDiff(start, Math.min(time, end)) : 0
    return this.readings[index] + seconds
  }

  /**
   * Returns the index of the last period that passes the test. The periods that pass have to come
   * first, and the first one always passes.
   */
  private findLast(test: (index: number) => boolean) {
    let [low, high] = [0, this.periods.length - 1]
    while (low < high) {
      const middle = (low + high + 1) >> 1
      if (test(middle)) low = middle
      else high = middle - 1
    }
    return low
  }
}
