import { toInstant } from 'app/core/time/instant'
import type { DutyRecord } from './DutyRecord'
import {
  type DutyPeriod,
  findRuns,
  isDriving,
  isNotDriving,
  isRest,
  isSleeper,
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

/** The periods of a shift: those from one index up to another. */
export interface ShiftRun {
  from: number
  to: number
  /** Null while the shift goes on. */
  end: number | null
  /** When the driver has had the rest that ends the shift's violations. */
  restedAt: number | null
  /** The rests in it that are part of a split break and so no shift time, oldest first. */
  splitBreaks: Run[]
}

/** The time from one full or split break to the next, and how it stands against its limits. */
export type Shift = ReturnType<typeof measureShift>

const descriptions = new WeakMap<ShiftRun, Shift>()

/** A shift that has been found again without a change is not measured again. */
export function describeShift(rules: RuleValues, record: DutyRecord, shift: ShiftRun): Shift {
  let description = descriptions.get(shift)
  if (!description) {
    description = measureShift(rules, record, shift)
    descriptions.set(shift, description)
  }
  return description
}

function measureShift(rules: RuleValues, record: DutyRecord, shift: ShiftRun) {
  const { work, driving } = record
  const periods = record.periods.slice(shift.from, shift.to)
  const [{ start }] = periods
  const { end } = periods[periods.length - 1]
  const drivingOverAt = driving.findPassing(rules.shiftDrivingTimeAllowed, start, end)
  const canBeSplit = shift.end === null && drivingOverAt === null
  const extensions = findExtensions(rules, periods, shift.splitBreaks, canBeSplit)
  const overtime = rules.onDutyShiftClock
    ? { at: work.findPassing(rules.shiftTimeAllowed, start, end), isPending: false }
    : findOvertime(rules, periods, extensions)
  const missedBreak = findMissedBreak(rules, periods)
  const hasViolation = overtime.at !== null || drivingOverAt !== null
  return {
    startTime: toInstant(start),
    endTime: toInstantOrNull(shift.end),
    onDutySeconds: work.count(start, end),
    drivingSeconds: driving.count(start, end),
    ...extensions,
    shiftTimeViolationAt: toInstantOrNull(overtime.at),
    shiftTimeViolationIsPending: overtime.isPending,
    drivingTimeViolationAt: toInstantOrNull(drivingOverAt),
    shiftOrDrivingTimeViolationEndsAt: toInstantOrNull(hasViolation ? shift.restedAt : null),
    breakViolationAt: toInstantOrNull(missedBreak.at),
    breakViolationEndsAt: toInstantOrNull(missedBreak.endsAt),
  }
}

/**
 * Whether, in a shift of the periods from one index up to another, the driver drove on after its
 * time or driving time was up. `splitBreak` is a rest that does not count as shift time.
 */
export function hasDrivingOverLimits(
  rules: RuleValues,
  { periods, work, driving }: DutyRecord,
  from: number,
  to: number,
  splitBreak?: Span,
) {
  const { start } = periods[from]
  const end = periods.slice(from, to).findLast(period => isDriving(period.dutyStatus))?.end ?? start
  const extension = splitBreak ? sumExtensions(rules, start, [splitBreak]) : 0
  const shiftTime = rules.onDutyShiftClock
    ? work.count(start, end)
    : truncatedDiff(start, end) - extension
  return (
    shiftTime > rules.shiftTimeAllowed || driving.count(start, end) > rules.shiftDrivingTimeAllowed
  )
}

/** By how much rests lengthen a shift; one that began when its time was up does not. */
function sumExtensions({ shiftTimeAllowed }: RuleValues, start: number, rests: readonly Span[]) {
  let extension = 0
  for (const rest of rests) {
    if (truncatedDiff(start, rest.start) < shiftTimeAllowed + extension) extension += lengthOf(rest)
  }
  return extension
}

function findExtensions(
  rules: RuleValues,
  periods: readonly DutyPeriod[],
  splitBreaks: readonly Span[],
  canBeSplit: boolean,
) {
  const none = { sbTimeExtension: 0, pendingSBTimeExtension: 0, riderTimeExtension: 0 }
  if (!rules.hasSBTimeExtension) return none
  const [{ start }] = periods

  if (rules.sleeperBerthProvision === SBProvisionMode.US_SB_8) {
    const sleeper = findRuns(periods, isSleeper, rules.shiftBreakMinSBTime).at(-1)
    if (!sleeper) return none
    const riderTime = [periods[sleeper.from - 1], periods[sleeper.to]]
      .filter(period => period && isRest(period.dutyStatus))
      .reduce((seconds, period) => seconds + lengthOf(period), 0)
    return {
      ...none,
      sbTimeExtension: sumExtensions(rules, start, [sleeper]),
      riderTimeExtension: rules.hasRiderTimeExtension ? Math.min(riderTime, MAX_RIDER_TIME) : 0,
    }
  }

  const sbTimeExtension = sumExtensions(rules, start, splitBreaks)
  if (!canBeSplit) return { ...none, sbTimeExtension }
  // Rests that another one, still to come, may make a split break.
  const limit = start + (rules.shiftTimeAllowed + sbTimeExtension) * 1000
  const lastStart = splitBreaks.at(-1)?.start ?? start
  const pending = findRuns(periods, isRest, rules.shiftBreakMinOFFSBTime!)
    .filter(run => run.start > lastStart && run.start < limit && run.to < periods.length)
    .map(lengthOf)
  return { ...none, sbTimeExtension, pendingSBTimeExtension: Math.max(0, ...pending) }
}

/** When the shift's time was up, if work went on after that. */
function findOvertime(
  { shiftTimeAllowed }: RuleValues,
  periods: readonly DutyPeriod[],
  extensions: { sbTimeExtension: number; pendingSBTimeExtension: number },
) {
  const { sbTimeExtension, pendingSBTimeExtension } = extensions
  const [{ start }] = periods
  const workEnd = periods.findLast(period => isWork(period.dutyStatus))?.end ?? start
  const limit = start + (shiftTimeAllowed + sbTimeExtension) * 1000
  const lateLimit = limit + Math.max(0, pendingSBTimeExtension - sbTimeExtension) * 1000
  if (workEnd <= limit) return { at: null, isPending: false }
  // Up to the late limit, another rest may still turn the last one into a split break.
  const isPending = workEnd <= lateLimit
  return { at: isPending ? limit : lateLimit, isPending }
}

/** When a 30-minute break was due and not taken, and when it was taken at last. */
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
