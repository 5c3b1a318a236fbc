/*
 * Turns a duty record and a rule set into the time used against the cycle, the 30-minute break and
 * the current shift, and measures how long the current status has lasted. The functions don't need
 * each other's results: they read the same record, up to its `now`. A rest that resets a clock but
 * is still going on has no end yet, so that time is reported as null.
 */
import { toInstant } from 'app/core/time/instant'
import type { CycleDay } from './cycleDays'
import type { DutyRecord } from './DutyRecord'
import { findRuns, isNotDriving, isRest, isSleeper, lengthOf, truncatedDiff } from './dutyPeriods'
import type { HOSRuleSet } from './HOSRuleSet'
import { findShifts } from './shifts'
import { BREAK_LENGTH, countDrivingOver, countShift } from './shiftTimes'

/**
 * The total counts from the end of the last long enough rest, or from the first day if that is
 * later. The totals by date cover whole days, so they can include work from before the restart.
 * `days` must not be empty and must run from oldest to newest.
 */
export function measureCycle(
  { weekendLength }: HOSRuleSet,
  record: DutyRecord,
  days: readonly CycleDay[],
) {
  const { work, now } = record
  const [first] = days
  const restart =
    weekendLength === null ? undefined : findRuns(record.periods, isRest, weekendLength).at(-1)
  const start = Math.max(first.start, restart?.end ?? first.start)
  const restartDay = start > first.start && days.find(day => start < day.end)
  return {
    minCycleStartDate: first.date,
    cycleStartedAt: restart && record.isCurrent(restart) ? null : toInstant(start),
    cycleRestartDate: restartDay ? restartDay.date : null,
    cycleOnDutyTimeUsed: work.count(start, now),
    cycleOnDutyTimeByDate: new Map(days.map(day => [day.date, work.count(day.start, day.end)])),
  }
}

export function measureBreak({ driveTime30MinuteBreakMode }: HOSRuleSet, record: DutyRecord) {
  const { periods, driving, now } = record
  const isBreak = driveTime30MinuteBreakMode ? isNotDriving : isRest
  // There is always a break, because the time before the record counts as off duty.
  const last = findRuns(periods, isBreak, BREAK_LENGTH).at(-1)!
  // With 3 hours of driving and 2 hours of other work since the break, the driving mode reports 3
  // hours used, the other mode 5.
  const drivingTime = driving.count(last.end, now)
  return {
    last30MinuteBreakEndedAt: record.isCurrent(last) ? null : toInstant(last.end),
    after30MinuteBreakDrivingTimeUsed: drivingTime,
    timeAfter30MinuteBreakUsed: driveTime30MinuteBreakMode
      ? drivingTime
      : truncatedDiff(last.end, now),
  }
}

/** Returns the times of the current shift, as the driver sees them. */
export function measureCurrentShift(rules: HOSRuleSet, record: DutyRecord) {
  const shift = findShifts(rules, record).at(-1)
  if (!shift) return noTimesUsed

  const { outlook } = shift
  const hasViolation = countDrivingOver(rules, record, shift, record.now) > 0
  const pending = {
    shiftTimeDeductionIsFromSB: outlook?.isLong ?? false,
    shiftHasPendingViolation: hasViolation && !!outlook,
    pendingRestLength: outlook ? lengthOf(outlook.half) : null,
  }
  // The shift is over, so its times are zero, but what a pending rest could still change is kept.
  if (shift.end !== null) return { ...noTimesUsed, ...pending }

  const certain = countShift(rules, record, shift, record.now)
  return {
    ...(outlook ? countShift(rules, record, outlook, record.now) : certain),
    ...pending,
    prevSplitSBShiftTimeDeduction: certain.shiftTimeDeduction,
    shiftHasViolations: hasViolation && !outlook,
    /** The times if no later rest completes a split break. */
    certain: outlook ? certain : null,
  }
}

const noTimesUsed = { shiftTimeUsed: null, shiftDrivingTimeUsed: 0, certain: null }

/**
 * Returns how long the current duty status has lasted, including earlier ones that count as the
 * same.
 */
export function measureCurrentRuns(record: DutyRecord) {
  // -1 marks an unknown length, which `rollCurrentRuns` passes on unchanged.
  if (record.isEmpty) return { consecutiveOffDutyTime: -1, consecutiveNonDrivingTime: -1 }
  const { periods, now } = record
  // The first period is the unknown time before the record.
  const [, { start: earliest }] = periods
  // A run that reaches back before the record is measured from the first known time.
  const lengthOfCurrent = (test: (dutyStatus: number) => boolean) => {
    const run = findRuns(periods, test).at(-1)
    return run && record.isCurrent(run) ? truncatedDiff(Math.max(run.start, earliest), now) : 0
  }
  return {
    consecutiveOffDutyTime: lengthOfCurrent(isRest),
    consecutiveSleeperBerthTime: lengthOfCurrent(isSleeper),
    consecutiveNonDrivingTime: lengthOfCurrent(isNotDriving),
  }
}
