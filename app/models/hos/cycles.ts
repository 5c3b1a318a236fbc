import { toInstant } from 'app/core/time/instant'
import { DailyLog } from '../log/DailyLog'
import { LogDate, type LogDay } from '../log/LogDate'
import { DutyRecord } from './DutyRecord'
import { findRuns, isWork, toInstantOrNull, truncatedDiff } from './dutyPeriods'
import type { HOSRuleSet } from './HOSRuleSet'
import { rememberFound } from './rememberFound'

/** Several log days over which work is limited. */
export interface Cycle {
  startDate: string
  endDate: string
  startTime: Temporal.Instant
  endTime: Temporal.Instant
  onDutySeconds: number
  onDutyViolationAt: Temporal.Instant | null
  onDutyViolationEndsAt: Temporal.Instant | null
}

/** Times are epoch milliseconds. */
interface Step {
  cycle: Cycle
  /** Work after this time starts the next cycle. */
  next: number
  /** Events after this time don't change the cycle. */
  settledAt: number
}

/**
 * Finds the cycles, oldest first. A cycle starts on each day with work. It lasts for the cycle's
 * number of days, or until the rest that restarts it.
 */
export function findCycles(
  rules: HOSRuleSet,
  record: DutyRecord,
  logs: readonly DailyLog[],
  carrier: LogDay,
) {
  const { earlier = DutyRecord.empty } = record
  const settled = getSettledCycles(rules, earlier)
  const cycles = [...settled.cycles]
  let { from } = settled

  const days = createLogDays(logs, carrier)
  const weekendLength = rules.weekendLength ?? Number.POSITIVE_INFINITY
  const first = record.periods.findLastIndex(period => period.start <= from)
  const runs = findRuns(record.periods, isWork, 0, Math.max(first, 0))
  const beforeRestart = runs.filter(
    (run, index) => truncatedDiff(run.end, runs[index + 1]?.start ?? record.now) >= weekendLength,
  )
  const findStep = (workStart: number): Step => {
    const startDate = days.dateAt(workStart)
    const lastDay = LogDate.offset(startDate, rules.cycleDays - 1)
    const windowEnd = days.endOf(lastDay)
    // Work that continues after the window can only end a later cycle.
    const last = beforeRestart.find(run => run.end > workStart && run.end <= windowEnd)
    const end = last?.end ?? windowEnd
    const violationAt = record.work.findPassing(rules.cycleOnDutyTimeAllowed, workStart, end)
    const cycle = {
      startDate,
      endDate: last ? days.dateAt(end) : lastDay,
      startTime: toInstant(days.startOf(startDate)),
      endTime: toInstant(end),
      onDutySeconds: record.work.count(workStart, end),
      onDutyViolationAt: toInstantOrNull(violationAt),
      onDutyViolationEndsAt: toInstantOrNull(
        violationAt && Math.min(windowEnd, end + weekendLength * 1000),
      ),
    }
    return {
      cycle,
      next: last ? end : days.endOf(startDate),
      settledAt: windowEnd + (rules.weekendLength ?? 0) * 1000,
    }
  }

  for (const run of runs) {
    while (run.end > from) {
      const { cycle, next, settledAt } = findStep(Math.max(from, run.start))
      cycles.push(cycle)
      if (cycle.endDate >= logs[logs.length - 1].date) return cycles
      from = next
      if (settledAt <= earlier.last.start) Object.assign(settled, { cycles: [...cycles], from })
    }
  }
  return cycles
}

/**
 * Caches the cycles that later events don't change, and the time after which work starts the next
 * one.
 */
const getSettledCycles = rememberFound(() => ({
  cycles: [] as readonly Cycle[],
  from: Number.NEGATIVE_INFINITY,
}))

/** Returns functions to convert between log days and epoch milliseconds. */
function createLogDays(logs: readonly DailyLog[], carrier: LogDay) {
  const slots = new Map<string, { start: number; end: number }>()
  const slotOf = (date: string) => {
    let slot = slots.get(date)
    if (!slot) {
      const { startTime, endTime } = DailyLog.getSlotForDate(logs, carrier, date)
      slot = { start: startTime.epochMilliseconds, end: endTime.epochMilliseconds }
      slots.set(date, slot)
    }
    return slot
  }
  return {
    startOf: (date: string) => slotOf(date).start,
    endOf: (date: string) => slotOf(date).end,
    dateAt: (time: number) => {
      const log = logs[DailyLog.findIndexForTime(logs, toInstant(time))]
      return log?.date ?? DailyLog.getDateForTime(logs, carrier, toInstant(time))
    },
  }
}
