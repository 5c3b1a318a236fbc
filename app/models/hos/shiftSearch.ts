import type { DutyRecord } from './DutyRecord'
import { findRuns, isRest, isSleeper, lengthOf, type Run } from './dutyPeriods'
import type { HOSRuleSet } from './HOSRuleSet'
import { rememberFound } from './rememberFound'
import {
  countDrivingOver,
  countShift,
  type Outlook,
  type ShiftCount,
  type ShiftRun,
} from './shiftTimes'

/** A rest that is long enough for a split break. */
interface Rest extends Run {
  /** Its time in the sleeper berth, if that is enough for the long half. */
  sleeper?: Run
}

/** Where the current shift may have begun. */
interface Start extends ShiftCount {
  /** The first rest that the next split break may begin with. */
  next: number
  /** The shifts before it. */
  before: readonly ShiftRun[]
}

/** How far the search has come in a duty record. */
interface Search {
  rules: HOSRuleSet
  record: DutyRecord
  /** The rests since the last full break, oldest first. */
  rests: readonly Rest[]
  starts: readonly Start[]
}

/**
 * The shifts under the rules by which neither rest of a split break is shift time. Of the pairs that
 * are possible, those hold that leave the least driving over the limits, and then the most time.
 */
export function searchShifts(rules: HOSRuleSet, record: DutyRecord): readonly ShiftRun[] {
  const to = record.periods.length
  const search = searchUpTo(rules, record, to)
  const best = findBest(search, search.starts, record.now)
  const { from, splitBreaks, before } = best
  if (from === to) return before

  const outlook = findOutlook(search, best)
  return [...before, { from, to, end: null, restedAt: null, splitBreaks, outlook }]
}

/** Passes the rests that end before a period. */
function searchUpTo(rules: HOSRuleSet, record: DutyRecord, end: number): Search {
  const { earlier } = record
  const settled = earlier ? searchSettled(rules, earlier) : { rests: [], starts: [firstStart] }
  const first = settled.rests.at(-1)?.to ?? settled.starts[0].from
  return findRests(rules, record, first)
    .filter(rest => rest.to <= end)
    .reduce(passRest, { ...settled, rules, record })
}

/** Later events don't change a rest that another status has ended, once that has ended too. */
const searchSettled = rememberFound((rules, record) =>
  searchUpTo(rules, record, record.periods.length - 2),
)

/** What was before the first duty status known is a full break. */
const firstStart: Start = { from: 0, splitBreaks: [], next: 0, before: [] }

function findRests(rules: HOSRuleSet, { periods }: DutyRecord, first: number): Rest[] {
  const sleepers = findRuns(periods, isSleeper, rules.shiftBreakMinSBTime, first)
  sleepers.sort((a, b) => lengthOf(b) - lengthOf(a))
  return findRuns(periods, isRest, rules.shiftBreakMinOFFSBTime!, first).map(rest => ({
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
    // After too much driving, a start gets no better than another that is better now.
    const starts = search.starts.filter(
      start => start === best || canBeSplit(search, start, rest.start),
    )
    return { ...search, rests, starts: splitBreak ? [...starts, splitBreak] : starts }
  }

  const { from, splitBreaks } = best
  const restedAt = rest.start + shiftBreakTime * 1000
  // Who sleeps on may still make it the long half.
  const { record } = search
  const isOpen = record.isCurrent(rest) && isSleeper(record.last.dutyStatus)
  const outlook = isOpen ? findOutlook(search, best) : undefined
  const shift = { from, to: rest.from, end: rest.start, restedAt, splitBreaks, outlook }
  const before = from < rest.from ? [...best.before, shift] : best.before
  const start = { ...firstStart, from: rest.to, before: splitBreak?.before ?? before }
  return { ...search, rests: [], starts: [start] }
}

/** Where the shift began if the last rest is the second half of a split break. */
function findSplitBreak(search: Search): Start | undefined {
  const { rules, rests, starts } = search
  const last = rests.length - 1
  const later = rests[last]
  const first = Math.min(...starts.map(({ next }) => next))
  // The latest first half leaves the most time, whatever comes.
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

/** How the current shift counts at best if a rest still to come makes a split break. */
function findOutlook(search: Search, current: ShiftCount) {
  const outlooks = search.starts.flatMap(start => findOutlooks(search, start))
  const best = findBest(search, [current, ...outlooks], search.record.now)
  return outlooks.find(outlook => outlook === best)
}

function findOutlooks(search: Search, start: Start): Outlook[] {
  const { rules, record, rests } = search
  if (!rules.usingPendingShiftTimeDeduction) return []
  return rests.slice(start.next).flatMap(rest => {
    // After the long half, the other one can be taken anywhere.
    const outlooks = [rest.sleeper, rest]
      .filter(half => half !== undefined)
      .map(half => ({ ...leaveOut(start, half), half, isLong: half === rest.sleeper }))
    return outlooks.find(outlook => isWithinLimits(search, outlook, record.now)) ?? []
  })
}

/** Driving over a limit before the second rest undoes a split break. */
const isWithinLimits = ({ rules, record }: Search, count: ShiftCount, until: number) =>
  countDrivingOver(rules, record, count, until) === 0

/** Whether the driving time alone still allows a split break. */
const canBeSplit = ({ rules, record }: Search, count: ShiftCount, until: number) =>
  countShift(rules, record, count, until).shiftDrivingTimeUsed <= rules.shiftDrivingTimeAllowed

/** What of a rest makes a split break with another one: of the long half, only the sleeper berth. */
function getHalf({ shiftBreakTime }: HOSRuleSet, rest: Rest, other: Rest): Run | undefined {
  const isEnough = (long: Run | undefined, short: Run) =>
    long && lengthOf(long) + lengthOf(short) >= shiftBreakTime
  if (isEnough(other.sleeper, rest)) return rest
  return isEnough(rest.sleeper, other) ? rest.sleeper : undefined
}

/** A rest that is left out already may be so with or without its time outside the sleeper berth. */
function leaveOut({ from, splitBreaks }: ShiftCount, half: Run): ShiftCount {
  const same = splitBreaks.find(({ start, end }) => start < half.end && half.start < end)
  if (same && lengthOf(same) >= lengthOf(half)) return { from, splitBreaks }
  return { from, splitBreaks: [...splitBreaks.filter(rest => rest !== same), half] }
}

/** The one that leaves the most time. No other one has less driving over the limits. */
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
