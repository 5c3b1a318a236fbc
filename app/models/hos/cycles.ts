import { toInstant } from 'app/core/time/instant'
import { DailyLog } from '../log/DailyLog'
import { LogDate, type LogDay } from '../log/LogDate'
import type { DutyRecord } from './DutyRecord'
import { findRuns, isWork, toInstantOrNull, truncatedDiff } from './dutyPeriods'
import type { HOSRuleSet } from './HOSRuleSet'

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
  const dateAt = (time: number) => DailyLog.getDateForTime(logs, carrier, toInstant(time))
  const dayOf = (date: string) => DailyLog.getSlotForDate(logs, carrier, date)
  const weekendLength = rules.weekendLength ?? Number.POSITIVE_INFINITY
  const runs = findRuns(record.periods, isWork)
  const beforeRestart = runs.filter(
    (run, index) => truncatedDiff(run.end, runs[index + 1]?.start ?? record.now) >= weekendLength,
  )

  const cycles: Cycle[] = []
  let from = Number.NEGATIVE_INFINITY
  for (const run of runs) {
    while (run.end > from) {
      const workStart = Math.max(from, run.start)
      const startDate = dateAt(workStart)
      const firstDay = dayOf(startDate)
      const lastDate = LogDate.offset(startDate, rules.cycleDays - 1)
      const windowEnd = dayOf(lastDate).endTime.epochMilliseconds
      // Work that continues after the window can only end a later cycle.
      const last = beforeRestart.find(({ end }) => end > workStart && end <= windowEnd)
      const end = last?.end ?? windowEnd
      const endDate = last ? dateAt(end) : lastDate
      const violationAt = record.work.findPassing(rules.cycleOnDutyTimeAllowed, workStart, end)
      cycles.push({
        startDate,
        endDate,
        startTime: firstDay.startTime,
        endTime: toInstant(end),
        onDutySeconds: record.work.count(workStart, end),
        onDutyViolationAt: toInstantOrNull(violationAt),
        onDutyViolationEndsAt: toInstantOrNull(
          violationAt && Math.min(windowEnd, end + weekendLength * 1000),
        ),
      })
      if (endDate >= logs[logs.length - 1].date) return cycles
      from = last ? end : firstDay.endTime.epochMilliseconds
    }
  }
  return cycles
}
