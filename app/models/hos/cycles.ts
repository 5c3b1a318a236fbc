import { toInstant } from 'app/core/time/instant'
import { DailyLog } from '../DailyLog'
import { LogDate, type LogDay } from '../LogDate'
import type { DutyRecord } from './DutyRecord'
import { findRuns, isWork, toInstantOrNull, truncatedDiff } from './dutyPeriods'
import type { RuleValues } from './hosRulesValues'

/** Several log days over which work is limited. */
export type Cycle = ReturnType<typeof findCycles>[number]

/**
 * The cycles, oldest first: one from each day with work on, over the days of a cycle or up to the
 * rest that restarts it.
 */
export function findCycles(
  rules: RuleValues,
  record: DutyRecord,
  logs: readonly DailyLog[],
  carrier: LogDay,
) {
  const days = createLogDays(logs, carrier)
  const lastDate = logs.at(-1)?.date ?? ''
  const weekendLength = rules.weekendLength ?? Number.POSITIVE_INFINITY
  const runs = findRuns(record.periods, isWork)
  const beforeRestart = runs.filter(
    (run, index) => truncatedDiff(run.end, runs[index + 1]?.start ?? record.now) >= weekendLength,
  )

  const cycles = []
  let first = 0
  let from = Number.NEGATIVE_INFINITY
  let nextDate = ''
  while (first < runs.length) {
    const workStart = Math.max(from, runs[first].start)
    const workDate = days.dateAt(workStart)
    const startDate = workDate > nextDate ? workDate : nextDate
    const lastDay = LogDate.offset(startDate, rules.cycleDays - 1)
    const windowEnd = days.endOf(lastDay)
    // Work that goes on after the window counts in later cycles first.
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
    cycles.push(cycle)
    if (cycle.endDate >= lastDate) break

    nextDate = LogDate.offset(startDate, last ? 0 : 1)
    from = last ? end : days.startOf(nextDate)
    while (first < runs.length && runs[first].end <= from) first++
  }
  return cycles
}

/** The log days in epoch milliseconds. */
function createLogDays(logs: readonly DailyLog[], carrier: LogDay) {
  const slots = new Map(logs.map(log => [log.date, toSpan(log)]))
  const slotOf = (date: string) => {
    let slot = slots.get(date)
    if (!slot) {
      slot = toSpan(DailyLog.getSlotForDate(logs, carrier, date))
      slots.set(date, slot)
    }
    return slot
  }
  return {
    startOf: (date: string) => slotOf(date).start,
    endOf: (date: string) => slotOf(date).end,
    dateAt: (time: number) => {
      const log = logs.find(log => slotOf(log.date).start <= time && time < slotOf(log.date).end)
      return log?.date ?? DailyLog.getDateForTime(logs, carrier, toInstant(time))
    },
  }
}

function toSpan({
  startTime,
  endTime,
}: {
  startTime: Temporal.Instant
  endTime: Temporal.Instant
}) {
  return { start: startTime.epochMilliseconds, end: endTime.epochMilliseconds }
}
