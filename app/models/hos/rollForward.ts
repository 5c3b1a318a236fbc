/*
 * Carries the times of a snapshot forward to a later `now`, on the assumption that its duty status
 * has simply gone on, so the duty record isn't needed again. `rollCurrentRuns` comes first,
 * because the other functions need its run lengths to see whether a rest has meanwhile become long
 * enough to reset their clock. The rest is mostly addition: a time grows by what has passed if the
 * snapshot's status counts towards it.
 */
import { getCycleDays } from './cycleDays'
import { isDriving, isNotDriving, isRest, isSleeper, isWork, truncatedDiff } from './dutyPeriods'
import type { HOSRuleSet } from './HOSRuleSet'
import type { HOSSnapshot } from './HOSSnapshot'
import { BREAK_LENGTH } from './shiftTimes'
import { findDeduction, findPendingRests, findSplitBreakPart } from './splitBreaks'

/** A snapshot, and the time up to which its duty status has gone on. */
export interface Roll {
  rules: HOSRuleSet
  snapshot: HOSSnapshot
  now: Temporal.Instant
}

type CurrentRuns = ReturnType<typeof rollCurrentRuns>

/** How long the duty status has lasted; -1 when it is unknown since when. */
export function rollCurrentRuns(roll: Roll) {
  const { snapshot } = roll
  // An unknown length must stay -1: adding 2 hours to it would give 7199 seconds, which looks like
  // a measured rest.
  const extend = (length: number, test: (dutyStatus: number) => boolean) =>
    length < 0 ? length : length + getPassed(roll, test)
  return {
    consecutiveOffDutyTime: extend(snapshot.consecutiveOffDutyTime, isRest),
    consecutiveSleeperBerthTime: extend(snapshot.consecutiveSleeperBerthTime, isSleeper),
    consecutiveNonDrivingTime: extend(snapshot.consecutiveNonDrivingTime, isNotDriving),
  }
}

export function rollCycle(roll: Roll, { consecutiveOffDutyTime: rest }: CurrentRuns) {
  const { rules, snapshot, now } = roll
  const { updatedAt, cycleStartedAt, cycleRestartDate } = snapshot
  const carrier = { timezone: snapshot.carrierTimezone, startTime: snapshot.carrierStartTime }
  const days = getCycleDays(rules.cycleDays, now, carrier)
  const minCycleStartDate = days[0].date
  const cycleOnDutyTimeByDate = new Map(
    days.map(day => {
      // Gives each day its own part of the time since the snapshot. If work goes on from two hours
      // before a day ends until one hour after, the old day gets 2 hours and the new one 1. A day
      // that the snapshot doesn't have starts from zero.
      const start = Math.max(day.start, updatedAt.epochMilliseconds)
      const end = Math.min(day.end, now.epochMilliseconds)
      const worked = isWork(snapshot.dutyStatus) && end > start ? truncatedDiff(start, end) : 0
      return [day.date, (snapshot.cycleOnDutyTimeByDate.get(day.date) ?? 0) + worked]
    }),
  )
  const values = { minCycleStartDate, cycleOnDutyTimeByDate }
  const { weekendLength } = rules
  // The null check matters, because JavaScript compares null as 0 and any known rest would then
  // restart the cycle.
  if (!cycleStartedAt || (weekendLength !== null && rest >= weekendLength)) {
    return { ...values, cycleRestartDate: days[days.length - 1].date, cycleOnDutyTimeUsed: 0 }
  }
  // Once the first day starts later than the cycle did, the work of dropped days must no longer
  // count, so the total is summed from the remaining days. Until then the old total is extended,
  // because the first day can contain work from before the restart.
  const hasMoved = days[0].start > cycleStartedAt.epochMilliseconds
  const isRestartPast = cycleRestartDate && cycleRestartDate < minCycleStartDate
  return {
    ...values,
    cycleRestartDate: isRestartPast ? null : cycleRestartDate,
    cycleOnDutyTimeUsed: hasMoved
      ? Array.from(cycleOnDutyTimeByDate.values()).reduce((sum, time) => sum + time, 0)
      : snapshot.cycleOnDutyTimeUsed + getPassed(roll, isWork),
  }
}

/** The time used since the last 30-minute break. */
export function rollBreak(roll: Roll, runs: CurrentRuns) {
  const { snapshot, now, rules } = roll
  const { last30MinuteBreakEndedAt: breakEnd } = snapshot
  const byDriving = rules.driveTime30MinuteBreakMode
  const breakTime = byDriving ? runs.consecutiveNonDrivingTime : runs.consecutiveOffDutyTime
  // Without an end, the break was still going on at the snapshot, and the unchanged status
  // continues it.
  if (!breakEnd || breakTime >= BREAK_LENGTH) return 0
  return byDriving
    ? snapshot.after30MinuteBreakDrivingTimeUsed + getPassed(roll, isDriving)
    : truncatedDiff(breakEnd.epochMilliseconds, now.epochMilliseconds)
}

/** The shift's times. A rest may have begun a new shift since the snapshot. */
export function rollShift(roll: Roll, runs: CurrentRuns) {
  const { snapshot, now, rules } = roll
  const rest = {
    length: runs.consecutiveOffDutyTime,
    inSleeper: runs.consecutiveSleeperBerthTime,
    sinceSnapshot: getPassed(roll, isRest),
  }
  const hasEnded = !snapshot.shiftStartedAt || rest.length >= rules.shiftBreakTime
  if (hasEnded) return { shiftTimeUsed: null, shiftDrivingTimeUsed: 0, pendingDeduction: 0 }

  // If the rest completes a split break, the shift counts from the end of the earlier part, and
  // the part's own driving and work times replace the snapshot's.
  const part = findSplitBreakPart(rules, snapshot, now, rest)
  const startedAt = part?.endedAt ?? snapshot.shiftStartedAt!
  const elapsed = truncatedDiff(startedAt.epochMilliseconds, now.epochMilliseconds)
  const onDuty = part?.onDutyTimeAfter ?? snapshot.shiftOnDutyTimeUsed + getPassed(roll, isWork)
  const driving =
    part?.drivingTimeAfter ?? snapshot.shiftDrivingTimeUsed + getPassed(roll, isDriving)

  // With 15 hours elapsed and a deduction of 2, a 14-hour limit still has 1 hour left. An on-duty
  // clock ignores deductions, as it leaves out rests anyway.
  const getUsed = (deduction: number) => (rules.onDutyShiftClock ? onDuty : elapsed - deduction)
  const isDrivingOver = (deduction: number) =>
    isDriving(snapshot.dutyStatus) &&
    (getUsed(deduction) > rules.shiftTimeAllowed || driving > rules.shiftDrivingTimeAllowed)
  const certain = findDeduction(rules, snapshot, rest, part)
  // A pending rest is used only if it deducts more than is certain and the driver isn't driving
  // over a limit with it. It can't help against too much driving, which no deduction lowers.
  const pending = rules.usingPendingShiftTimeDeduction
    ? findPendingRests(rules, snapshot, now, rest, part).find(
        ({ duration }) => duration > certain && !isDrivingOver(duration),
      )
    : undefined
  const deduction = pending?.duration ?? certain
  // A violation from the snapshot persists until a split break moves the start of the count.
  const hasViolation = isDrivingOver(certain) || (!part && snapshot.shiftHasViolations)
  return {
    shiftTimeUsed: getUsed(deduction),
    shiftDrivingTimeUsed: driving,
    shiftTimeDeduction: deduction,
    shiftTimeDeductionIsFromSB: pending?.isLong ?? false,
    prevSplitSBShiftTimeDeduction: certain,
    shiftHasViolations: hasViolation && !pending,
    shiftHasPendingViolation: hasViolation && !!pending,
    pendingDeduction: deduction - certain,
  }
}

/** The time since the snapshot, if its duty status passes the test. */
function getPassed({ snapshot, now }: Roll, test: (dutyStatus: number) => boolean) {
  return test(snapshot.dutyStatus)
    ? truncatedDiff(snapshot.updatedAt.epochMilliseconds, now.epochMilliseconds)
    : 0
}
