/*
 * Reduces a duty record to the totals of a snapshot: the cycle, the last 30-minute break, the
 * current shift and the runs that are still going on. The functions share no state and don't call
 * each other, so their order is free. Each one first finds the rest or shift that its clock starts
 * from, and then counts work or driving from there up to `now`.
 */
import { toInstant } from 'app/core/time/instant'
import type { CycleDay } from './cycleDays'
import type { DutyRecord } from './DutyRecord'
import { DutyStatusBlock } from './DutyStatusBlock'
import {
  findLastRun,
  findRuns,
  isNotDriving,
  isRest,
  isSleeper,
  lengthOf,
  type Run,
  truncatedDiff,
} from './dutyPeriods'
import type { HOSRuleSet } from './HOSRuleSet'
import { SBProvisionMode } from './hosRulesValues'
import { findShifts } from './shifts'
import { BREAK_LENGTH, hasDrivingOverLimits, MAX_RIDER_TIME } from './shiftTimes'

const { US_SB_2X2, US_SB_7X2, US_SB_8 } = SBProvisionMode

/**
 * Counts the cycle from the first day, or from the end of the last long enough rest if that is
 * later. `days` must not be empty, and its first entry must be the oldest. Without a
 * `weekendLength` there is no restart, and all the days count.
 */
export function measureCycle(
  { weekendLength }: HOSRuleSet,
  record: DutyRecord,
  days: readonly CycleDay[],
) {
  const { work, now } = record
  const [first] = days
  const restart =
    weekendLength === null
      ? undefined
      : findLastRun(record.periods, isRest, weekendLength, first.start)
  const start = Math.max(first.start, restart?.end ?? first.start)
  // The comparison is strict, so a restart that ends exactly at the end of one day belongs to the
  // next day.
  const restartDay = start > first.start && days.find(day => start < day.end)
  // The times by date ignore the restart. Work before it stays in the map, so the map can add up
  // to more than the time used.
  return {
    minCycleStartDate: first.date,
    cycleStartedAt: restart && record.isCurrent(restart) ? null : toInstant(start),
    cycleRestartDate: restartDay ? restartDay.date : null,
    cycleOnDutyTimeUsed: work.count(start, now),
    cycleOnDutyTimeByDate: new Map(days.map(day => [day.date, work.count(day.start, day.end)])),
  }
}

export function measureBreak(rules: HOSRuleSet, record: DutyRecord) {
  const { periods, driving, now } = record
  const isBreak = rules.driveTime30MinuteBreakMode ? isNotDriving : isRest
  // There always is one: nothing but time off duty lies before the record.
  const last = findLastRun(periods, isBreak, BREAK_LENGTH)!
  return {
    last30MinuteBreakEndedAt: record.isCurrent(last) ? null : toInstant(last.end),
    after30MinuteBreakDrivingTimeUsed: driving.count(last.end, now),
  }
}

/** The current shift, and the rests in it that split breaks may be made of. */
export function measureShift(rules: HOSRuleSet, record: DutyRecord) {
  const shift = findShifts(rules, record).at(-1)
  // This also covers a record without shifts, because undefined is not null either.
  if (shift?.end !== null) return { shiftStartedAt: null }

  const { periods, driving, work, now } = record
  const { sleeperBerthProvision: provision, shiftBreakMinSBTime, shiftBreakMinOFFSBTime } = rules
  const { start } = periods[shift.from]
  const [used] = shift.splitBreaks
  const hasViolations = (rest?: Run) =>
    provision !== US_SB_8 && hasDrivingOverLimits(rules, record, shift.from, periods.length, rest)

  const allRests = findRuns(periods, isRest, 0, shift.from)
  const describe = (rest: Run) => {
    // A stretch in the sleeper berth can be part of a longer rest. With sleeper berth from 20:00
    // to 04:00 and off duty until 05:00, the duration is 8 hours, but the block ends at 05:00.
    const { end } = allRests.find(run => run.to >= rest.to)!
    return new DutyStatusBlock({
      endedAt: toInstant(end),
      duration: lengthOf(rest),
      drivingTimeAfter: driving.count(end, now),
      onDutyTimeAfter: work.count(end, now),
      hasViolationsAround: hasViolations(rest),
    })
  }
  const sleepers = findRuns(periods, isSleeper, shiftBreakMinSBTime, shift.from)
    .map(describe)
    .reverse()
  // The current rest is left out because its length isn't final. Without a minimum length, every
  // finished rest is listed.
  const rests = allRests
    .filter(run => !record.isCurrent(run) && lengthOf(run) >= (shiftBreakMinOFFSBTime ?? 0))
    .map(describe)
    .reverse()

  return {
    shiftStartedAt: toInstant(start),
    shiftOnDutyTimeUsed: work.count(start, now),
    shiftDrivingTimeUsed: driving.count(start, now),
    shiftHasViolations: hasViolations(used),
    prevSplitSBShiftTimeDeduction: used ? lengthOf(used) : 0,
    splitSBIsOngoing: !!used && record.isCurrent(used),
    ...(provision === US_SB_2X2 && { SB2Blocks: sleepers }),
    ...(provision !== US_SB_2X2 && { lastLongSBBlock: sleepers[0] }),
    ...(provision === US_SB_7X2 && { nonCurrentOFFSB2Blocks: rests }),
    ...(provision === US_SB_8 && { lastNonCurrentOFFSB2Block: rests[0] }),
  }
}

/** How long the current duty status has lasted, with others that count as the same. */
export function measureCurrentRuns(rules: HOSRuleSet, record: DutyRecord) {
  const { periods, now } = record
  // The first period stands for what is unknown.
  const [, { start: earliest }] = periods
  // Returns 0 unless the last matching run still continues. A run that reaches back into the
  // unknown time only counts from the first known status, so `periods` needs at least two entries.
  const lengthOfCurrent = (test: (dutyStatus: number) => boolean) => {
    const run = findLastRun(periods, test)
    return run && record.isCurrent(run) ? truncatedDiff(Math.max(run.start, earliest), now) : 0
  }
  const runs = {
    consecutiveOffDutyTime: lengthOfCurrent(isRest),
    consecutiveSleeperBerthTime: lengthOfCurrent(isSleeper),
    consecutiveNonDrivingTime: lengthOfCurrent(isNotDriving),
  }
  if (rules.sleeperBerthProvision !== US_SB_8) return runs
  const previous = periods[periods.length - 2]
  const isInSleeper = runs.consecutiveSleeperBerthTime > 0
  const isAfterLongSleeper =
    isSleeper(previous.dutyStatus) && lengthOf(previous) >= rules.shiftBreakMinSBTime
  // Rider time is the rest right before the sleeper berth, up to 7200 seconds: 3 hours off duty
  // count as 2.
  return {
    ...runs,
    riderOffDutyTime:
      isInSleeper && isRest(previous.dutyStatus) ? Math.min(lengthOf(previous), MAX_RIDER_TIME) : 0,
    inRiderOffDutyStatus: !isInSleeper && runs.consecutiveOffDutyTime > 0 && isAfterLongSleeper,
  }
}
