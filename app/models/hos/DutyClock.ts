import { type DutyPeriod, findLastUpTo, lengthOf, truncatedDiff } from './dutyPeriods'

/** A clock that runs only during the periods whose duty status passes the test. */
export class DutyClock {
  /** The seconds it shows at the start of each period. */
  private readonly readings: number[] = []

  constructor(
    private readonly periods: readonly DutyPeriod[],
    private readonly starts: readonly number[],
    private readonly test: (dutyStatus: number) => boolean,
  ) {
    let seconds = 0
    for (const period of periods) {
      this.readings.push(seconds)
      if (test(period.dutyStatus)) seconds += lengthOf(period)
    }
  }

  /** The seconds that it runs between two times. */
  count(from: number, to: number): number {
    return this.read(to) - this.read(from)
  }

  /** When it has run for longer than the limit since one time; null if not before the other. */
  findPassing(limit: number, from: number, to: number): number | null {
    const reading = this.read(from) + limit
    if (this.read(to) <= reading) return null
    const index = findLastUpTo(this.readings, reading)
    return this.starts[index] + (reading - this.readings[index]) * 1000
  }

  private read(time: number) {
    const index = findLastUpTo(this.starts, time)
    if (index < 0) return 0
    const { dutyStatus, start, end } = this.periods[index]
    const isRunning = this.test(dutyStatus)
    return this.readings[index] + (isRunning ? truncatedDiff(start, Math.min(time, end)) : 0)
  }
}
