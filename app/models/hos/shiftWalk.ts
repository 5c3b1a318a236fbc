import type { DutyRecord } from './DutyRecord'
import { findRuns, isRest, isSleeper, isWork, lengthOf, type Run } from './dutyPeriods'
import { type RuleValues, SBProvisionMode } from './hosRulesValues'
import { countDrivingOver, type ShiftRun } from './shiftTimes'

/** Two rests that replace a full break. */
interface SplitBreak {
  earlier: Run
  later: Run
}

/** Finds a split break among the periods from one index up to another. */
type SplitBreakFinder = (from: number, to: number) => SplitBreak | undefined

/** Finds the shifts for rules under which the first possible split break counts. */
export function walkShifts(rules: RuleValues, record: DutyRecord): readonly ShiftRun[] {
  const isPairOfSleepers = rules.sleeperBerthProvision === SBProvisionMode.US_SB_2X2
  const sleepers = findRuns(record.periods, isSleeper, rules.shiftBreakMinSBTime)
  const findSplitBreak = isPairOfSleepers
    ? createSleeperPairFinder(rules, record, sleepers)
    : createLongShortFinder(rules, record, sleepers)
  const work = findRuns(record.periods, isWork)

  const shifts: ShiftRun[] = []
  let from = work[0]?.from
  const addShift = (to: number, end: number | null, restedAt: number | null) => {
    // The last long rest in the sleeper berth doesn't count as shift time, even without a second
    // rest.
    const splitBreaks = isPairOfSleepers ? [] : sleepers.filter(isWithin(from, to)).slice(-1)
    shifts.push({ from, to, end, restedAt, splitBreaks })
  }
  for (let index = 0; index < work.length; index++) {
    const { to, end } = work[index]
    const next = work[index + 1]
    const rest = { start: end, end: next?.start ?? record.now }
    if (lengthOf(rest) >= rules.shiftBreakTime) {
      addShift(to, end, end + rules.shiftBreakTime * 1000)
      from = next?.from
      continue
    }
    const splitBreak = findSplitBreak(from, next?.from ?? record.periods.length)
    if (!splitBreak) continue
    const { earlier, later } = splitBreak
    const restedAt = later.start + (rules.shiftBreakTime - lengthOf(earlier)) * 1000
    addShift(later.from, isPairOfSleepers ? restedAt : later.start, restedAt)
    index = work.findIndex(run => run.start >= earlier.end) - 1
    from = work[index + 1].from
  }
  if (from !== undefined) addShift(record.periods.length, null, null)
  return shifts
}

const isWithin = (from: number, to: number) => (run: Run) => run.from >= from && run.to <= to

/**
 * Returns a function that finds a long rest in the sleeper berth and a short rest, in either order.
 */
function createLongShortFinder(
  rules: RuleValues,
  { periods }: DutyRecord,
  sleepers: readonly Run[],
): SplitBreakFinder {
  const rests = findRuns(periods, isRest, rules.shiftBreakMinOFFSBTime!)
  return (from, to) => {
    for (const sleeper of sleepers.filter(isWithin(from, to))) {
      const other = rests
        .filter(isWithin(from, to))
        .find(
          rest =>
            !isWithin(rest.from, rest.to)(sleeper) &&
            lengthOf(rest) + lengthOf(sleeper) >= rules.shiftBreakTime,
        )
      if (!other) continue
      return other.from < sleeper.from
        ? { earlier: other, later: sleeper }
        : { earlier: sleeper, later: other }
    }
  }
}

/**
 * Returns a function that finds two rests in the sleeper berth: the newest one, and the longest one
 * before it.
 */
function createSleeperPairFinder(
  rules: RuleValues,
  record: DutyRecord,
  sleepers: readonly Run[],
): SplitBreakFinder {
  return (from, to) => {
    const parts = sleepers.filter(isWithin(from, to))
    while (parts.length > 1) {
      const later = parts.pop()!
      const earlier = parts.reduce((a, b) => (lengthOf(b) < lengthOf(a) ? a : b))
      const isFullBreak = lengthOf(earlier) + lengthOf(later) >= rules.shiftBreakTime
      const shift = { from, splitBreaks: [] }
      if (isFullBreak && countDrivingOver(rules, record, shift, later.start) === 0) {
        return { earlier, later }
      }
    }
  }
}
