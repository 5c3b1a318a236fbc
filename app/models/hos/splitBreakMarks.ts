/*
 * Describes the current shift and its rests as blocks, so that a reader can tell which of them
 * could still become half of a split break. The shift comes from the search or walk behind
 * `findShifts`, and limits are checked by counting the shift again with other rests left out.
 * Rider time is measured apart from this, from the last two periods alone.
 */
import { toInstant } from 'app/core/time/instant'
import type { DutyRecord } from './DutyRecord'
import { DutyStatusBlock } from './DutyStatusBlock'
import { findRuns, isRest, isSleeper, lengthOf, type Run } from './dutyPeriods'
import type { HOSRuleSet } from './HOSRuleSet'
import { SBProvisionMode } from './hosRulesValues'
import { findShifts } from './shifts'
import { countDrivingOver, MAX_RIDER_TIME } from './shiftTimes'

const { US_SB_2X2, US_SB_7X2, US_SB_8 } = SBProvisionMode

/**
 * Returns data about the current shift, and the rests in it that may become part of a split break.
 */
export function describeCurrentShift(rules: HOSRuleSet, record: DutyRecord) {
  const shift = findShifts(rules, record).at(-1)
  if (shift?.end !== null) return { shiftStartedAt: null }

  const { periods, driving, work, now } = record
  const { sleeperBerthProvision: provision, shiftBreakMinSBTime, shiftBreakMinOFFSBTime } = rules
  const { from, splitBreaks } = shift
  const { start } = periods[from]
  const [used] = splitBreaks
  // Counts the shift again as if only the given rests were left out of its time. For a single
  // block this shows whether that rest alone would avoid driving over the limits; for
  // `splitBreaks` it shows how the shift counts now. Under other provisions it is always false.
  const isOverLimits = (restsLeftOut: readonly Run[]) =>
    provision === US_SB_7X2 &&
    countDrivingOver(rules, record, { from, splitBreaks: restsLeftOut }, now) > 0

  const allRests = findRuns(periods, isRest, 0, from)
  const describe = (rest: Run) => {
    const { end } = allRests.find(run => run.to >= rest.to)!
    return new DutyStatusBlock({
      endedAt: toInstant(end),
      duration: lengthOf(rest),
      drivingTimeAfter: driving.count(end, now),
      onDutyTimeAfter: work.count(end, now),
      hasViolationsAround: isOverLimits([rest]),
    })
  }
  // The newest block comes first, so index 0 below is the last long rest.
  const sleepers = findRuns(periods, isSleeper, shiftBreakMinSBTime, from).map(describe).reverse()
  const rests = allRests
    .filter(run => !record.isCurrent(run) && lengthOf(run) >= (shiftBreakMinOFFSBTime ?? 0))
    .map(describe)
    .reverse()

  // Spreading false adds nothing, so fields of other provisions are absent rather than null.
  return {
    shiftStartedAt: toInstant(start),
    shiftOnDutyTimeUsed: work.count(start, now),
    shiftDrivingTimeUsed: driving.count(start, now),
    ...(provision === US_SB_2X2 && { SB2Blocks: sleepers }),
    ...(provision !== US_SB_2X2 && { lastLongSBBlock: sleepers[0] }),
    ...(provision === US_SB_8 && { lastNonCurrentOFFSB2Block: rests[0] }),
    ...(provision === US_SB_7X2 && {
      nonCurrentOFFSB2Blocks: rests,
      shiftHasViolations: isOverLimits(splitBreaks),
      prevSplitSBShiftTimeDeduction: used ? lengthOf(used) : 0,
      splitSBIsOngoing: !!used && record.isCurrent(used),
    }),
  }
}

/**
 * Returns the time off duty right before the current rest in the sleeper berth, or whether the
 * driver is off duty right after a long one.
 */
export function measureRiderTime(rules: HOSRuleSet, { periods }: DutyRecord) {
  // The previous period is needed below, so a record with a single period gives no result.
  if (rules.sleeperBerthProvision !== US_SB_8 || periods.length < 2) return {}
  const [previous, current] = periods.slice(-2)
  if (isSleeper(current.dutyStatus)) {
    // Work or driving right before the sleeper berth gives 0.
    const rested = isRest(previous.dutyStatus) ? lengthOf(previous) : 0
    return { riderOffDutyTime: Math.min(rested, MAX_RIDER_TIME) }
  }
  const isAfterLongSleeper =
    isSleeper(previous.dutyStatus) && lengthOf(previous) >= rules.shiftBreakMinSBTime
  return { inRiderOffDutyStatus: isRest(current.dutyStatus) && isAfterLongSleeper }
}
