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
  const canEndWithRest = length >= rules.shiftBreakMinOFFSBTime!
  const canEndLong = canEndWithRest && !!long && !long.hasViolationsAround && isEarlier(long)
  const endsLong = canEndLong && long.duration + length >= rules.shiftBreakTime
  if (isLong) {
    const rests = lastRest ? [lastRest] : snapshot.nonCurrentOFFSB2Blocks
    const parts = rests.filter(part => part.duration + inSleeper >= rules.shiftBreakTime)
    // What is over the limits from an older rest on need not be so from a newer one.
    const canEndRest = parts.some(part => !part.hasViolationsAround)
    if (canEndRest && !(endsLong && parts[0].endedAt.equals(long.endedAt))) return parts[0]
  }
  return endsLong ? long : undefined
}

/** The longest rest that is no shift time, or won't be once it is part of a split break. */
export function findDeduction(
  rules: HOSRuleSet,
  snapshot: HOSSnapshot,
  { length, inSleeper }: CurrentRest,
  certain: number,
  splitBreakPart?: DutyStatusBlock,
): Deduction {
  const ofSleeper = (seconds: number) => ({ seconds, isFromSleeper: true })
  const ofRest = (seconds: number) => ({ seconds, isFromSleeper: false })
  if (rules.onDutyShiftClock) return ofRest(0)

  const { lastLongSBBlock: long, shiftHasViolations } = snapshot
  const isLong = inSleeper >= rules.shiftBreakMinSBTime
  if (rules.sleeperBerthProvision !== US_SB_7X2) {
    if (isLong) return ofSleeper(inSleeper)
    return splitBreakPart || !long ? ofRest(0) : ofSleeper(long.duration)
  }
  if (splitBreakPart) return splitBreakPart === long ? ofRest(length) : ofSleeper(inSleeper)
  if (isLong && !shiftHasViolations) {
    return ofSleeper(Math.max(inSleeper, certain))
  }
  if (!isLong && long && !long.hasViolationsAround) {
    return ofSleeper(Math.max(long.duration, certain))
  }
  const canEndWithRest = length >= rules.shiftBreakMinOFFSBTime! && !shiftHasViolations
  const rests = snapshot.nonCurrentOFFSB2Blocks
    .filter(rest => !rest.hasViolationsAround && !(long && rest.endedAt.equals(long.endedAt)))
    .map(rest => rest.duration)
  return ofRest(Math.max(certain, canEndWithRest ? length : 0, ...rests))
}
