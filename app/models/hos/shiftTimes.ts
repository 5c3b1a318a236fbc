import { toInstant } from 'app/core/time/instant'
import type { DutyRecord } from './DutyRecord'
import {
  type DutyPeriod,
  isDriving,
  isNotDriving,
  isRest,
  isWork,
  lengthOf,
  type Run,
  type Span,
  toInstantOrNull,
  truncatedDiff,
} from './dutyPeriods'
import { type RuleValues, SBProvisionMode } from './hosRulesValues'

export const BREAK_LENGTH = 1800
export const MAX_RIDER_TIME = 7200

/** A way to count a shift: from a certain period on, and without some of its rests. */
export interface ShiftCount {
  from: number
  /**
   * The rests that don't count as shift time because they are part of a split break, oldest first.
   */
  splitBreaks: readonly Run[]
}

/** How a shift counts if `half` and a later rest make a split break. */
export interface Outlook extends ShiftCount {
  half: Run
  /** True if `half` is the long half. */
  isLong: boolean
}

/** The periods of a shift, from the index `from` up to, but not including, the index `to`. */
export interface ShiftRun extends ShiftCount {
  to: number
  /** Null while the shift continues. */
  end: number | null
  /** When the driver has completed the rest that ends the shift's violations. */
  restedAt: number | null
  /** Only set if it leaves more time. */
  outlook?: Outlook
}

/** The time from one full or split break to the next, and when it passed its limits. */
export type Shift = ReturnType<typeof measureShift>

export function measureShift(rules: RuleValues, record: DutyRecord, shift: ShiftRun) {
  const { work, driving } = record
  const periods = record.periods.slice(shift.from, shift.to)
  const [{ start }] = periods
  const { end } = periods[periods.length - 1]
  const workEnd = periods.findLast(period => isWork(period.dutyStatus))?.end ?? start
  const timeUpAt = findTimeUp(rules, record, shift, workEnd)
  const drivingOverAt = driving.findPassing(rules.shiftDrivingTimeAllowed, start, end)
  const missedBreak = findMissedBreak(rules, periods)
  const hasViolation = timeUpAt !== null || drivingOverAt !== null
  return {
    startTime: toInstant(start),
    endTime: toInstantOrNull(shift.end),
    onDutySeconds: work.count(start, end),
    drivingSeconds: driving.count(start, end),
    ...findExtensions(rules, record, shift),
    shiftTimeViolationAt: toInstantOrNull(timeUpAt),
    /** True if a later rest may undo the violation. The same applies to driving over the limit. */
    shiftTimeViolationIsPending: hasViolation && !!shift.outlook,
    drivingTimeViolationAt: toInstantOrNull(drivingOverAt),
    shiftOrDrivingTimeViolationEndsAt: toInstantOrNull(hasViolation ? shift.restedAt : null),
    breakViolationAt: toInstantOrNull(missedBreak.at),
    breakViolationEndsAt: toInstantOrNull(missedBreak.endsAt),
  }
}

/** Returns the time and the driving time that a shift has used up to a time. */
export function countShift(
  { onDutyShiftClock }: RuleValues,
  { periods, work, driving }: DutyRecord,
  { from, splitBreaks }: ShiftCount,
  until: number,
) {
  const { start } = periods[from]
  const rested = splitBreaks.reduce((seconds, rest) => seconds + lengthOf(rest), 0)
  return {
    shiftDrivingTimeUsed: driving.count(start, until),
    ...(onDutyShiftClock
      ? { shiftTimeUsed: work.count(start, until), shiftTimeDeduction: 0 }
      : { shiftTimeUsed: truncatedDiff(start, until) - rested, shiftTimeDeduction: rested }),
  }
}

/** Returns how long the driver continued to drive after the shift's time or driving time was up. */
export function countDrivingOver(
  rules: RuleValues,
  record: DutyRecord,
  shift: ShiftCount,
  until: number,
) {
  const { start } = record.periods[shift.from]
  const drivingOverAt = record.driving.findPassing(rules.shiftDrivingTimeAllowed, start, until)
  const timeUpAt = findTimeUp(rules, record, shift, until)
  const overAt = Math.min(drivingOverAt ?? until, timeUpAt ?? until)
  return record.driving.count(overAt, until)
}

/** Returns when the shift's time was up, or null if it wasn't up before `until`. */
function findTimeUp(
  rules: RuleValues,
  { periods, work }: DutyRecord,
  { from, splitBreaks }: ShiftCount,
  until: number,
) {
  const { start } = periods[from]
  if (rules.onDutyShiftClock) return work.findPassing(rules.shiftTimeAllowed, start, until)
  const allowed = rules.shiftTimeAllowed + sumExtensions(rules, start, splitBreaks)
  return truncatedDiff(start, until) > allowed ? start + allowed * 1000 : null
}

/**
 * Returns how much the rests extend a shift. A rest that started after the shift's time was up
 * doesn't count.
 */
function sumExtensions({ shiftTimeAllowed }: RuleValues, start: number, rests: readonly Span[]) {
  let extension = 0
  for (const rest of rests) {
    if (truncatedDiff(start, rest.start) < shiftTimeAllowed + extension) extension += lengthOf(rest)
  }
  return extension
}

function findExtensions(
  rules: RuleValues,
  { periods }: DutyRecord,
  { from, to, splitBreaks, outlook }: ShiftRun,
) {
  const none = { sbTimeExtension: 0, pendingSBTimeExtension: 0, riderTimeExtension: 0 }
  if (!rules.hasSBTimeExtension) return none
  const sbTimeExtension = sumExtensions(rules, periods[from].start, splitBreaks)
  if (rules.sleeperBerthProvision === SBProvisionMode.US_SB_7X2) {
    return {
      ...none,
      sbTimeExtension,
      pendingSBTimeExtension: outlook ? lengthOf(outlook.half) : 0,
    }
  }
  const riderTime = splitBreaks
    .flatMap(sleeper => [sleeper.from - 1, sleeper.to])
    .filter(index => index < to && isRest(periods[index].dutyStatus))
    .reduce((seconds, index) => seconds + lengthOf(periods[index]), 0)
  return {
    ...none,
    sbTimeExtension,
    riderTimeExtension: rules.hasRiderTimeExtension ? Math.min(riderTime, MAX_RIDER_TIME) : 0,
  }
}

/** Returns when a 30-minute break was due but not taken, and when it was finally taken. */
function findMissedBreak(rules: RuleValues, periods: readonly DutyPeriod[]) {
  const { timeAfter30MinuteBreakAllowed: allowed, driveTime30MinuteBreakMode: byDriving } = rules
  let at: number | null = null
  let endsAt: number | null = null
  if (allowed === null) return { at, endsAt }

  let used = 0
  let breakTime = 0
  for (const period of periods) {
    const { dutyStatus, start } = period
    const length = lengthOf(period)
    if (!byDriving || isDriving(dutyStatus)) {
      if (at === null && used + length > allowed) at = start + (allowed - used) * 1000
      used += length
    }
    const isBreak = byDriving ? isNotDriving(dutyStatus) : isRest(dutyStatus)
    const breakEnd = start + (BREAK_LENGTH - breakTime) * 1000
    breakTime = isBreak ? breakTime + length : 0
    if (breakTime < BREAK_LENGTH) continue
    used = 0
    if (at === null || endsAt !== null) continue
    if (breakEnd <= at) at = null
    else endsAt = breakEnd
  }
  return { at, endsAt }
}
