import { toInstant } from 'app/core/time/instant'
import { EventCode } from '../log/eldEventCodes'

const { OffDuty, SleeperBerth, Driving, OnDuty } = EventCode.DutyStatusChange

/**
 * A stretch of time in epoch milliseconds. `Temporal.Instant` would be too slow for so many
 * calculations.
 */
export interface Span {
  start: number
  end: number
}

export interface DutyPeriod extends Span {
  dutyStatus: number
}

/** Consecutive periods, from the index `from` up to, but not including, the index `to`. */
export interface Run extends Span {
  from: number
  to: number
}

export const isDriving = (dutyStatus: number) => dutyStatus === Driving
export const isNotDriving = (dutyStatus: number) => dutyStatus !== Driving
export const isSleeper = (dutyStatus: number) => dutyStatus === SleeperBerth
export const isWork = (dutyStatus: number) => dutyStatus === Driving || dutyStatus === OnDuty
export const isRest = (dutyStatus: number) => dutyStatus === OffDuty || dutyStatus === SleeperBerth

/**
 * Returns the difference in whole seconds. Both times are rounded down first, so that consecutive
 * lengths add up.
 */
export function truncatedDiff(from: number, to: number): number {
  return Math.floor(to / 1000) - Math.floor(from / 1000)
}

export function lengthOf({ start, end }: Span): number {
  return truncatedDiff(start, end)
}

export function toInstantOrNull(time: number | null) {
  return time === null ? null : toInstant(time)
}

/**
 * Finds all runs of consecutive periods whose duty status passes the test. Runs of less than
 * `minLength` seconds are left out. `first` is the index of the period to start with.
 */
export function findRuns(
  periods: readonly DutyPeriod[],
  test: (dutyStatus: number) => boolean,
  minLength = 0,
  first = 0,
): Run[] {
  const runs: Run[] = []
  for (let from = first; from < periods.length; from++) {
    if (!test(periods[from].dutyStatus)) continue
    let to = from + 1
    while (to < periods.length && test(periods[to].dutyStatus)) to++
    const run = { from, to, start: periods[from].start, end: periods[to - 1].end }
    if (lengthOf(run) >= minLength) runs.push(run)
    from = to
  }
  return runs
}
