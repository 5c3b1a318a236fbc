import type { DutyStatusBlock } from './DutyStatusBlock'
import { truncatedDiff } from './dutyPeriods'
import type { HOSRuleSet } from './HOSRuleSet'
import type { HOSSnapshot } from './HOSSnapshot'
import { SBProvisionMode } from './hosRulesValues'

const { US_SB_2X2, US_SB_7X2 } = SBProvisionMode

/** The rest that goes on now. Times are in seconds. */
export interface CurrentRest {
  length: number
  inSleeper: number
}

/** How a rest that isn't shift time shortens the shift so far. */
interface Deduction {
  seconds: number
  isFromSleeper: boolean
}

/** The earlier rest that makes a split break together with the current one. */
export function findSplitBreakPart(
  rules: HOSRuleSet,
  snapshot: HOSSnapshot,
  now: Temporal.Instant,
  { length, inSleeper }: CurrentRest,
): DutyStatusBlock | undefined {
  const { lastLongSBBlock: long, lastNonCurrentOFFSB2Block: lastRest } = snapshot
  const isEarlier = (part: DutyStatusBlock) =>
    truncatedDiff(part.endedAt.epochMilliseconds, now.epochMilliseconds) >= length
  const isLong = inSleeper >= rules.shiftBreakMinSBTime

  if (rules.sleeperBerthProvision === US_SB_2X2) {
    if (!isLong || snapshot.shiftHasViolations) return
    return snapshot.SB2Blocks.find(
      part => isEarlier(part) && part.duration + inSleeper >= rules.shiftBreakTime,
    )
  }
  if (isLong) {
    const rests = lastRest ? [lastRest] : snapshot.nonCurrentOFFSB2Blocks
    const parts = rests.filter(part => part.duration + inSleeper >= rules.shiftBreakTime)
    // What is over the limits from an older rest on need not be so from a newer one.
    if (parts.some(part => !part.hasViolationsAround)) return parts[0]
  }
  const canEndWithRest = length >= rules.shiftBreakMinOFFSBTime!
  if (!canEndWithRest || !long || long.hasViolationsAround || !isEarlier(long)) return
  if (long.duration + length >= rules.shiftBreakTime) return long
}

/** The longest rest that is no shift time, or won't be once it is part of a split break. */
export function findDeduction(
  rules: HOSRuleSet,
  snapshot: HOSSnapshot,
  { length, inSleeper }: CurrentRest,
  splitBreakPart?: DutyStatusBlock,
): Deduction {
  const ofSleeper = (seconds: number) => ({ seconds, isFromSleeper: true })
  const ofRest = (seconds: number) => ({ seconds, isFromSleeper: false })
  if (rules.onDutyShiftClock) return ofRest(0)

  const { lastLongSBBlock: long, shiftHasViolations, prevSplitSBShiftTimeDeduction } = snapshot
  const isLong = inSleeper >= rules.shiftBreakMinSBTime
  if (rules.sleeperBerthProvision !== US_SB_7X2) {
    if (isLong) return ofSleeper(inSleeper)
    return splitBreakPart || !long ? ofRest(0) : ofSleeper(long.duration)
  }
  if (splitBreakPart) return isLong ? ofSleeper(inSleeper) : ofRest(length)
  if (isLong && !shiftHasViolations) {
    return ofSleeper(Math.max(inSleeper, prevSplitSBShiftTimeDeduction))
  }
  if (!isLong && long && !long.hasViolationsAround) {
    return ofSleeper(Math.max(long.duration, prevSplitSBShiftTimeDeduction))
  }
  const canEndWithRest = length >= rules.shiftBreakMinOFFSBTime! && !shiftHasViolations
  const rests = snapshot.nonCurrentOFFSB2Blocks
    .filter(rest => !rest.hasViolationsAround)
    .map(rest => rest.duration)
  return ofRest(Math.max(prevSplitSBShiftTimeDeduction, canEndWithRest ? length : 0, ...rests))
}
