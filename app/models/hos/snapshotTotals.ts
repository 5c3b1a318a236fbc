import { toInstant } from 'app/core/time/instant'
import { LogDate, type LogDay } from '../LogDate'
import type { DutyRecord } from './DutyRecord'
import { DutyStatusBlock } from './DutyStatusBlock'
import { findRuns, isNotDriving, isRest, isSleeper, lengthOf, type Run } from './dutyPeriods'
import type { HOSRuleSet } from './HOSRuleSet'
import { SBProvisionMode } from './hosRulesValues'
import { findShifts } from './shifts'
import { BREAK_LENGTH, hasDrivingOverLimits, MAX_RIDER_TIME } from './shiftTimes'

const { US_SB_2X2, US_SB_7X2, US_SB_8 } = SBProvisionMode

/** The log dates of the cycle that ends with the day of a time. */
export function getCycleDates({ cycleDays }: HOSRuleSet, time: Temporal.Instant, carrier: LogDay) {
  const today = LogDate.at(time, carrier)
  return Array.from({ length: cycleDays }, (_, index) =>
    LogDate.offset(today, index + 1 - cycleDays),
  )
}

export function measureCycle(
  { weekendLength }: HOSRuleSet,
  record: DutyRecord,
  dates: readonly string[],
  carrier: LogDay,
) {
  const { periods, work, now } = record
  const startOf = (date: string) => LogDate.start(date, carrier).epochMilliseconds
  const windowStart = startOf(dates[0])
  const restart =
    weekendLength === null ? undefined : findRuns(periods, isRest, weekendLength).at(-1)
  const start = Math.max(windowStart, restart?.end ?? 0)
  return {
    minCycleStartDate: dates[0],
    cycleStartedAt:
      periods.length === 0 || (restart && record.isCurrent(restart)) ? null : toInstant(start),
    cycleRestartDate: start > windowStart ? LogDate.at(toInstant(start), carrier) : null,
    cycleOnDutyTimeUsed: work.count(start, now),
    cycleOnDutyTimeByDate: new Map(
      dates.map(date => [date, work.count(startOf(date), startOf(LogDate.offset(date, 1)))]),
    ),
  }
}

export function measureBreak(rules: HOSRuleSet, record: DutyRecord) {
  const { periods, driving, now } = record
  const isBreak = rules.driveTime30MinuteBreakMode ? isNotDriving : isRest
  const last = findRuns(periods, isBreak, BREAK_LENGTH).at(-1)
  const end = last?.end ?? periods[0].start
  return {
    last30MinuteBreakEndedAt: last && record.isCurrent(last) ? null : toInstant(end),
    after30MinuteBreakDrivingTimeUsed: driving.count(end, now),
  }
}

/** The current shift, and the rests in it that split breaks may be made of. */
export function measureShift(rules: HOSRuleSet, record: DutyRecord) {
  const shift = findShifts(rules, record).at(-1)
  if (shift?.end !== null) return { shiftStartedAt: null }

  const { periods, driving, work, now } = record
  const { sleeperBerthProvision: provision, shiftBreakMinSBTime, shiftBreakMinOFFSBTime } = rules
  const { start } = periods[shift.from]
  const [used] = shift.splitBreaks
  const hasViolations = (rest?: Run) =>
    provision !== US_SB_8 && hasDrivingOverLimits(rules, record, shift.from, periods.length, rest)

  const allRests = findRuns(periods, isRest).filter(run => run.from > shift.from)
  const describe = (rest: Run) => {
    const { end } = allRests.find(run => run.to >= rest.to)!
    return new DutyStatusBlock({
      endedAt: toInstant(end),
      duration: lengthOf(rest),
      drivingTimeAfter: driving.count(end, now),
      onDutyTimeAfter: work.count(end, now),
      hasViolationsAround: hasViolations(rest),
    })
  }
  const sleepers = findRuns(periods, isSleeper, shiftBreakMinSBTime)
    .filter(run => run.from > shift.from)
    .map(describe)
    .reverse()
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
  const { periods } = record
  const lengthOfCurrent = (test: (dutyStatus: number) => boolean) => {
    const run = findRuns(periods, test).at(-1)
    return run && record.isCurrent(run) ? lengthOf(run) : 0
  }
  const runs = {
    consecutiveOffDutyTime: lengthOfCurrent(isRest),
    consecutiveSleeperBerthTime: lengthOfCurrent(isSleeper),
    consecutiveNonDrivingTime: lengthOfCurrent(isNotDriving),
  }
  const previous = periods.at(-2)
  if (rules.sleeperBerthProvision !== US_SB_8 || !previous) return runs
  const isInSleeper = runs.consecutiveSleeperBerthTime > 0
  const isAfterLongSleeper =
    isSleeper(previous.dutyStatus) && lengthOf(previous) >= rules.shiftBreakMinSBTime
  return {
    ...runs,
    riderOffDutyTime:
      isInSleeper && isRest(previous.dutyStatus) ? Math.min(lengthOf(previous), MAX_RIDER_TIME) : 0,
    inRiderOffDutyStatus: !isInSleeper && runs.consecutiveOffDutyTime > 0 && isAfterLongSleeper,
  }
}
