import type { DailyLog } from '../log/DailyLog'
import type { DSHistory } from '../log/DSHistory'
import { EventCode } from '../log/eldEventCodes'
import { DutyClock } from './DutyClock'
import { type DutyPeriod, isDriving, isWork, type Run } from './dutyPeriods'

const { OffDuty } = EventCode.DutyStatusChange

type Status = Omit<DutyPeriod, 'end'>

/**
 * A driver's duty statuses up to a time, oldest first. The last one continues. The time before the
 * first known status counts as off duty.
 */
export class DutyRecord {
  readonly periods: readonly DutyPeriod[]
  readonly work: DutyClock
  readonly driving: DutyClock

  private constructor(statuses: readonly Status[], now: number) {
    this.periods = statuses.map(({ dutyStatus, start }, index) => ({
      dutyStatus,
      start,
      end: statuses[index + 1]?.start ?? Math.max(start, now),
    }))
    this.work = new DutyClock(this.periods, isWork)
    this.driving = new DutyClock(this.periods, isDriving)
  }

  /**
   * Joins the histories of several logs, oldest first. Each history repeats most of the previous
   * one, so it only adds the statuses since the last known one.
   */
  static join(histories: readonly Pick<DSHistory, 'blocks'>[], now: number) {
    let statuses: Status[] = [{ dutyStatus: OffDuty, start: Number.NEGATIVE_INFINITY }]
    for (const { blocks } of histories) {
      const added: Status[] = []
      for (const { dutyStatus, startTime } of blocks) {
        const start = startTime.epochMilliseconds
        if (start < statuses[statuses.length - 1].start) break
        added.push({ dutyStatus, start })
      }
      statuses = [...statuses, ...added.reverse()]
    }
    // A status that was replaced immediately was never in force, so it must not interrupt a rest.
    const inForce = statuses.filter(({ start }, index) => start !== statuses[index + 1]?.start)
    return new DutyRecord(inForce, now)
  }

  get last() {
    return this.periods[this.periods.length - 1]
  }

  get isEmpty() {
    return this.periods.length === 1
  }

  get now() {
    return this.last.end
  }

  isCurrent(run: Run) {
    return run.to === this.periods.length
  }

  /** Returns the record as of a later time, until which its last status continues. */
  at(now: number) {
    return new DutyRecord(this.periods, now)
  }
}

/** Returns the duty record up to a time, from a driver's logs, oldest first. */
export function getDutyRecord(logs: readonly DailyLog[], now: Temporal.Instant) {
  const known = logs.filter(log => log.initialDSHistory)
  const histories = known.map(log => log.initialDSHistory!)
  // Each log's events are in the initial history of the next one. Only the newest log's are still
  // missing.
  if (known.length > 0) histories.push(known[known.length - 1].computeDSHistory())
  return DutyRecord.join(histories, now.epochMilliseconds)
}
