import { isBefore } from 'app/core/time/instant'
import { DutyStatusBlock } from './DutyStatusBlock'
import { truncatedDiff } from './dutyPeriods'
import type { HOSRuleSet } from './HOSRuleSet'
import type { HOSSnapshot } from './HOSSnapshot'
import { SBProvisionMode } from './hosRulesValues'

const { US_SB_2X2, US_SB_7X2 } = SBProvisionMode

/** The rest that goes on now. Times are in seconds. */
export interface CurrentRest {
  length: number
  inSleeper: number
  sinceSnapshot: number
}

/** A rest that isn't shift time if a later one makes a split break of it. */
interface PendingRest {
  duration: number
  isLong: boolean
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

/** The rests in the shift that a later one may make a split break of, the easiest first. */
export function findPendingRests(
  rules: HOSRuleSet,
  snapshot: HOSSnapshot,
  now: Temporal.Instant,
  { length, inSleeper }: CurrentRest,
  splitBreakPart?: DutyStatusBlock,
): PendingRest[] {
  const current = new DutyStatusBlock({
    endedAt: now,
    duration: length,
    hasViolationsAround: snapshot.shiftHasViolations,
  })
  const isLong = inSleeper >= rules.shiftBreakMinSBTime
  const long = isLong ? current.clone({ duration: inSleeper }) : snapshot.lastLongSBBlock
  const rests = [...snapshot.nonCurrentOFFSB2Blocks]
  if (length >= rules.shiftBreakMinOFFSBTime!) rests.push(current)
  rests.sort((a, b) => b.duration - a.duration)
  return [...(long ? [long] : []), ...rests]
    .filter(rest =>
      // A split break has just begun a new shift, in which all is well.
      splitBreakPart ? isBefore(splitBreakPart.endedAt, rest.endedAt) : !rest.hasViolationsAround,
    )
    .map(rest => ({ duration: rest.duration, isLong: rest === long }))
}

/** How much of the shift's time so far was a rest that counts as none, whatever comes. */
export function findDeduction(
  rules: HOSRuleSet,
  snapshot: HOSSnapshot,
  { length, inSleeper, sinceSnapshot }: CurrentRest,
  splitBreakPart?: DutyStatusBlock,
) {
  const { lastLongSBBlock: long, prevSplitSBShiftTimeDeduction, splitSBIsOngoing } = snapshot
  if (rules.onDutyShiftClock) return 0
  if (rules.sleeperBerthProvision === US_SB_7X2) {
    if (splitBreakPart) return splitBreakPart === long ? length : inSleeper
    return prevSplitSBShiftTimeDeduction + (splitSBIsOngoing ? sinceSnapshot : 0)
  }
  if (inSleeper >= rules.shiftBreakMinSBTime) return inSleeper
  return splitBreakPart || !long ? 0 : long.duration
}
