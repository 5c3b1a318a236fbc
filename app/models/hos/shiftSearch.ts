import type { DutyRecord } from './DutyRecord'
import { findRuns, isRest, isSleeper, lengthOf, type Run } from './dutyPeriods'
import type { HOSRuleSet } from './HOSRuleSet'
import {
  countDrivingOver,
  countShift,
  type Outlook,
  type ShiftCount,
  type ShiftRun,
} from './shiftTimes'

/** A rest that is long enough for a split break. */
interface Rest extends Run {
  /** The time in the sleeper berth during this rest, if it is enough for the long half. */
  sleeper?: Run
}

/** A possible start of the current shift. */
interface Start extends ShiftCount {
  /** The index of the first rest that the next split break can start with. */
  next: number
  /** The shifts before this start. */
  before: readonly ShiftRun[]
}

/** The state of the search in a duty record. */
interface Search {
  rules: HOSRuleSet
  record: DutyRecord
  /** The rests since the last full break, oldest first. */
  rests: readonly Rest[]
  starts: readonly Start[]
}

/**
 * Finds the shifts for rules under which neither rest of a split break counts as shift time. If
 * several pairs of rests are possible, chooses those that leave the least driving over the limits,
 * and then the most time.
 */
export function searchShifts(rules: HOSRuleSet, record: DutyRecord): readonly ShiftRun[] {
  const search = findRests(rules, record).reduce(passRest, {
    rules,
    record,
    rests: [],
    starts: [firstStart],
  })
  const best = findBest(search, search.starts, record.now)
  const { from, splitBreaks, before } = best
  const to = record.periods.length
  if (from === to) return before

  const outlook = findOutlook(search, best)
  return [...before, { from, to, end: null, restedAt: null, splitBreaks, outlook }]
}

/** The time before the first known duty status counts as a full break. */
const firstStart: Start = { from: 0, splitBreaks: [], next: 0, before: [] }

function findRests(rules: HOSRuleSet, { periods }: DutyRecord): Rest[] {
  const sleepers = findRuns(periods, isSleeper, rules.shiftBreakMinSBTime)
  sleepers.sort((a, b) => lengthOf(b) - lengthOf(a))
  return findRuns(periods, isRest, rules.shiftBreakMinOFFSBTime!).map(rest => ({
    ...rest,
    sleeper: sleepers.find(({ from, to }) => from >= rest.from && to <= rest.to),
  }))
}

function passRest(search: Search, rest: Rest): Search {
  const rests = [...search.rests, rest]
  const best = findBest(search, search.starts, rest.start)
  const splitBreak = findSplitBreak({ ...search, rests })
  const { shiftBreakTime } = search.rules
  if (lengthOf(rest) < shiftBreakTime) {
    // After too much driving, no later rest can improve a start. It is only kept if it is the best
    // one now.
    const starts = search.starts.filter(
      start => start === best || canBeSplit(search, start, rest.start),
    )
    return { ...search, rests, starts: splitBreak ? [...starts, splitBreak] : starts }
  }

  const { from, splitBreaks } = best
  const restedAt = rest.start + shiftBreakTime * 1000
  // A driver who continues to sleep may still turn this rest into the long half.
  const { record } = search
  const isOpen = record.isCurrent(rest) && isSleeper(record.last.dutyStatus)
  const outlook = isOpen ? findOutlook(search, best) : undefined
  const shift = { from, to: rest.from, end: rest.start, restedAt, splitBreaks, outlook }
  const before = from < rest.from ? [...best.before, shift] : best.before
  const start = { ...firstStart, from: rest.to, before: splitBreak?.before ?? before }
  return { ...search, rests: [], starts: [start] }
}

/** Returns the start of the shift if the last rest is the second half of a split break. */
function findSplitBreak(search: Search): Start | undefined {
  const { rules, rests, starts } = search
  const last = rests.length - 1
  const later = rests[last]
  const first = Math.min(...starts.map(({ next }) => next))
  // The latest possible first half leaves the most time, whatever happens next.
  for (let next = last - 1; next >= first; next--) {
    const earlier = rests[next]
    const half = getHalf(rules, earlier, later)
    if (!half) continue
    const start = starts.findLast(
      other => other.next <= next && isWithinLimits(search, leaveOut(other, half), later.start),
    )
    if (!start) continue
    const shift = {
      ...leaveOut(start, half),
      to: later.from,
      end: later.start,
      restedAt: later.start + (rules.shiftBreakTime - lengthOf(half)) * 1000,
    }
    return {
      from: earlier.to,
      splitBreaks: [getHalf(rules, later, earlier)!],
      next: last,
      before: [...start.before, shift],
    }
  }
}

/** Returns the best way to count the current shift if a later rest completes a split break. */
function findOutlook(search: Search, current: ShiftCount) {
  const outlooks = search.starts.flatMap(start => findOutlooks(search, start))
  const best = findBest(search, [current, ...outlooks], search.record.now)
  return outlooks.find(outlook => outlook === best)
}

function findOutlooks(search: Search, start: Start): Outlook[] {
  const { rules, record, rests } = search
  if (!rules.usingPendingShiftTimeDeduction) return []
  return rests.slice(start.next).flatMap(rest => {
    // Try the long half first, because the other half can then be taken anywhere off duty.
    const outlooks = [rest.sleeper, rest]
      .filter(half => half !== undefined)
      .map(half => ({ ...leaveOut(start, half), half, isLong: half === rest.sleeper }))
    return outlooks.find(outlook => isWithinLimits(search, outlook, record.now)) ?? []
  })
}

/**
 * Returns true if there is no driving over a limit. Such driving before the second rest rules out a
 * split break.
 */
const isWithinLimits = ({ rules, record }: Search, count: ShiftCount, until: number) =>
  countDrivingOver(rules, record, count, until) === 0

/** Returns true if the driving time alone still allows a split break. */
const canBeSplit = ({ rules, record }: Search, count: ShiftCount, until: number) =>
  countShift(rules, record, count, until).shiftDrivingTimeUsed <= rules.shiftDrivingTimeAllowed

/**
 * Returns the part of a rest that makes a split break with another one. Of the long half, only the
 * time in the sleeper berth counts.
 */
function getHalf({ shiftBreakTime }: HOSRuleSet, rest: Rest, other: Rest): Run | undefined {
  const isEnough = (long: Run | undefined, short: Run) =>
    long && lengthOf(long) + lengthOf(short) >= shiftBreakTime
  if (isEnough(other.sleeper, rest)) return rest
  return isEnough(rest.sleeper, other) ? rest.sleeper : undefined
}

/**
 * Leaves a rest out of the shift's time. If a part of the same rest has already been left out, the
 * longer part counts.
 */
function leaveOut({ from, splitBreaks }: ShiftCount, half: Run): ShiftCount {
  const same = splitBreaks.find(({ start, end }) => start < half.end && half.start < end)
  if (same && lengthOf(same) >= lengthOf(half)) return { from, splitBreaks }
  return { from, splitBreaks: [...splitBreaks.filter(rest => rest !== same), half] }
}

/**
 * Returns the way to count that leaves the most time. It also has the least driving over the
 * limits.
 */
function findBest<Count extends ShiftCount>(
  { rules, record }: Search,
  counts: readonly Count[],
  until: number,
): Count {
  if (counts.length === 1) return counts[0]
  const judged = counts.map(count => {
    const { shiftDrivingTimeUsed, shiftTimeUsed } = countShift(rules, record, count, until)
    const timesLeft = [
      rules.shiftDrivingTimeAllowed - shiftDrivingTimeUsed,
      rules.shiftTimeAllowed - shiftTimeUsed,
    ]
    return { count, timesLeft: timesLeft.sort((a, b) => a - b) }
  })
  const [best] = judged.sort(
    (a, b) => b.timesLeft[0] - a.timesLeft[0] || b.timesLeft[1] - a.timesLeft[1],
  )
  return best.count
}
