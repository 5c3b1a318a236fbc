import { remember } from 'app/core/remember'
import type { DailyLog } from '../log/DailyLog'
import type { DSHistory } from '../log/DSHistory'
import { EventCode } from '../log/eldEventCodes'
import { DutyClock } from './DutyClock'
import { type DutyPeriod, isDriving, isWork, type Run } from './dutyPeriods'

/**
 * A driver's duty statuses up to a time, oldest first. The last one continues. The time before the
 * first known status counts as off duty.
 */
export class DutyRecord {
  static readonly empty = new DutyRecord([
    {
      dutyStatus: EventCode.DutyStatusChange.OffDuty,
      start: Number.NEGATIVE_INFINITY,
      end: Number.NEGATIVE_INFINITY,
    },
  ])

  readonly work: DutyClock
  readonly driving: DutyClock
  private latest?: DutyRecord

  private constructor(
    readonly periods: readonly DutyPeriod[],
    previous?: DutyRecord,
    /** A record that this one continues, and that later events don't change. */
    readonly earlier = previous,
  ) {
    this.work = new DutyClock(periods, isWork, previous?.work)
    this.driving = new DutyClock(periods, isDriving, previous?.driving)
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

  /** Returns the record with the new statuses of a history, which can overlap with this record. */
  readonly extend = remember(({ blocks }: Pick<DSHistory, 'blocks'>): DutyRecord => {
    const { last } = this
    const added: DutyPeriod[] = []
    let end = Number.POSITIVE_INFINITY
    for (const { dutyStatus, startTime } of blocks) {
      const start = startTime.epochMilliseconds
      if (start < last.start || (start === last.start && dutyStatus === last.dutyStatus)) break
      // A status that was replaced immediately was never in force, so it must not interrupt a rest.
      if (start < end) added.push({ dutyStatus, start, end })
      end = start
    }
    if (added.length === 0) return this
    const known = this.periods.slice(0, -1)
    if (last.start < end) known.push({ ...last, end })
    return new DutyRecord(known.concat(added.reverse()), this)
  })

  /** Returns the record as of a time, until which its last status continues. */
  at(now: number): DutyRecord {
    if (this.now === now) return this
    if (this.latest?.now !== now) {
      const last = { ...this.last, end: Math.max(this.last.start, now) }
      this.latest = new DutyRecord([...this.periods.slice(0, -1), last], this, this.earlier)
    }
    return this.latest!
  }
}

/** Returns the duty record up to a time, from a driver's logs, oldest first. */
export function getDutyRecord(logs: readonly DailyLog[], now: Temporal.Instant) {
  const known = logs.filter(log => log.initialDSHistory)
  const histories = known.map(log => log.initialDSHistory!)
  // Each log's events are in the initial history of the next one. Only the newest log's are still
  // missing.
  if (known.length > 0) histories.push(known[known.length - 1].computeDSHistory())
  return histories
    .reduce((record, history) => record.extend(history), DutyRecord.empty)
    .at(now.epochMilliseconds)
}
