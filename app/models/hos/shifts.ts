import type { DutyRecord } from './DutyRecord'
import { findRuns, isRest, isSleeper, isWork, lengthOf, type Run } from './dutyPeriods'
import type { HOSRuleSet } from './HOSRuleSet'
import { type RuleValues, SBProvisionMode } from './hosRulesValues'
import { hasDrivingOverLimits, type ShiftRun } from './shiftTimes'

/** Two rests that stand in for a full break. */
interface SplitBreak {
  earlier: Run
  later: Run
}

/** Finds a split break among the periods from one index up to another. */
type SplitBreakFinder = (from: number, to: number) => SplitBreak | undefined

/** The shifts up to the last full break, after which `next` is the first period. */
interface SettledShifts {
  rules: HOSRuleSet
  shifts: readonly ShiftRun[]
  next: number
}

const settledShifts = new WeakMap<DutyRecord, SettledShifts>()

/**
 * The shifts, oldest first. Each ends with a full break or a split one; after a split one, the next
 * shift begins between its two rests, so that the two shifts overlap.
 */
export function findShifts(rules: HOSRuleSet, record: DutyRecord): readonly ShiftRun[] {
  if (!record.earlier) return []
  const { shifts, next } = findSettledShifts(rules, record.earlier)
  return [...shifts, ...findShiftsFrom(next, rules, record)]
}

/** Later events don't change these, so they are kept. */
function findSettledShifts(rules: HOSRuleSet, record: DutyRecord) {
  let settled = settledShifts.get(record)
  if (!settled?.rules.equals(rules)) {
    const shifts = findShifts(rules, record)
    const last = shifts.findLastIndex(
      ({ from }, index) => from >= shifts[index - 1]?.to && from < record.periods.length - 1,
    )
    settled = { rules, shifts: shifts.slice(0, Math.max(last, 0)), next: shifts[last]?.from ?? 0 }
    settledShifts.set(record, settled)
  }
  return settled
}

function findShiftsFrom(first: number, rules: HOSRuleSet, record: DutyRecord) {
  const isPairOfSleepers = rules.sleeperBerthProvision === SBProvisionMode.US_SB_2X2
  const createFinder = isPairOfSleepers ? createSleeperPairFinder : createLongShortFinder
  const findSplitBreak = createFinder(rules, record, first)
  const work = findRuns(record.periods, isWork, 0, first)
  const shifts: ShiftRun[] = []
  const splitBreaks: [shift: number, SplitBreak][] = []

  let from = work[0]?.from
  for (let index = 0; index < work.length; index++) {
    const { to, end } = work[index]
    const next = work[index + 1]
    const rest = { start: end, end: next?.start ?? record.now }
    if (lengthOf(rest) >= rules.shiftBreakTime) {
      const restedAt = end + rules.shiftBreakTime * 1000
      shifts.push({ from, to, end, restedAt, splitBreaks: [] })
      from = next?.from
      continue
    }
    const splitBreak = findSplitBreak(from, next?.from ?? record.periods.length)
    if (!splitBreak) continue
    const { earlier, later } = splitBreak
    const restedAt = later.start + (rules.shiftBreakTime - lengthOf(earlier)) * 1000
    const shiftEnd = isPairOfSleepers ? restedAt : later.start
    if (!isPairOfSleepers) splitBreaks.push([shifts.length, splitBreak])
    shifts.push({ from, to: later.from, end: shiftEnd, restedAt, splitBreaks: [] })
    index = work.findIndex(run => run.start >= earlier.end) - 1
    from = work[index + 1].from
  }
  if (from !== undefined) {
    shifts.push({ from, to: record.periods.length, end: null, restedAt: null, splitBreaks: [] })
  }

  for (const [index, { earlier, later }] of splitBreaks.reverse()) {
    addSplitBreak(shifts[index], earlier)
    const holder = shifts.slice(index + 1).find(({ end }) => end === null || later.start < end)
    if (holder) addSplitBreak(holder, later)
  }
  return shifts
}

function addSplitBreak(shift: ShiftRun, rest: Run) {
  // The same rest may be there already, with or without the time off duty beside the sleeper berth.
  const same = shift.splitBreaks.find(({ start, end }) => start < rest.end && rest.start < end)
  if (same && lengthOf(same) >= lengthOf(rest)) return
  const others = shift.splitBreaks.filter(run => run !== same)
  shift.splitBreaks = [...others, rest].sort((a, b) => a.start - b.start)
}

/** A long rest in the sleeper berth and a short one, in either order. */
function createLongShortFinder(
  rules: RuleValues,
  record: DutyRecord,
  first: number,
): SplitBreakFinder {
  const sleepers = findRuns(record.periods, isSleeper, rules.shiftBreakMinSBTime, first)
  const rests = findRuns(record.periods, isRest, rules.shiftBreakMinOFFSBTime!, first)
  const allowsViolations = rules.sleeperBerthProvision === SBProvisionMode.US_SB_8
  const isWithin = (run: Run, from: number, to: number) => run.from >= from && run.to <= to
  const isSplit = (sleeper: Run, rest: Run) =>
    !isWithin(sleeper, rest.from, rest.to) &&
    lengthOf(rest) + lengthOf(sleeper) >= rules.shiftBreakTime
  return (from, to) => {
    for (const sleeper of sleepers) {
      if (!isWithin(sleeper, from, to)) continue
      for (const rest of rests) {
        if (!isWithin(rest, from, to) || !isSplit(sleeper, rest)) continue
        const [earlier, later] = rest.from < sleeper.from ? [rest, sleeper] : [sleeper, rest]
        if (allowsViolations || !hasDrivingOverLimits(rules, record, from, later.from, earlier)) {
          return { earlier, later }
        }
      }
    }
  }
}

/** Two rests in the sleeper berth: the newest, and the longest before it. */
function createSleeperPairFinder(
  rules: RuleValues,
  record: DutyRecord,
  first: number,
): SplitBreakFinder {
  const sleepers = findRuns(record.periods, isSleeper, rules.shiftBreakMinSBTime, first)
  return (from, to) => {
    const parts = sleepers.filter(run => run.from >= from && run.to <= to)
    while (parts.length > 1) {
      const later = parts.pop()!
      const earlier = parts.reduce((a, b) => (lengthOf(b) < lengthOf(a) ? a : b))
      const isFullBreak = lengthOf(earlier) + lengthOf(later) >= rules.shiftBreakTime
      if (isFullBreak && !hasDrivingOverLimits(rules, record, from, later.from)) {
        return { earlier, later }
      }
    }
  }
}
