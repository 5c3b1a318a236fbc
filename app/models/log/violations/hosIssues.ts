import { remember } from 'app/core/remember'
import type { Cycle, HOSRuleSet, Shift } from '../../hos'
import { getDutyRecord } from '../../hos/DutyRecord'
import { isDriving, type Span, truncatedDiff } from '../../hos/dutyPeriods'
import type { DailyLog } from '../DailyLog'
import { ViolationSubtypes, ViolationTypes } from '../violationConstants'

/**
 * A violation or warning, with its times in epoch milliseconds. The end is infinity while it
 * continues.
 */
export interface Finding extends Span {
  type: string
  subtype: string
  eldEventSeqNo: number | null
  hosRulesRevision: string | null
}

/** A time over a limit. While it is pending, a later rest may still undo it. */
interface Excess extends Span {
  subtype: string
  isPending: boolean
}

/**
 * Returns a violation for each stretch of driving over a limit, and a warning for the whole time
 * over it.
 */
export function findHosIssues(rules: HOSRuleSet, windowStart: number, now: Temporal.Instant) {
  const cycles = rules.calculateCycles(now)
  const shifts = rules.calculateShifts(now)
  const excesses = rules.isExempt ? [] : findExcesses(cycles, shifts, windowStart)
  const logs = rules.dailyLogs!
  const periods = excesses.length > 0 ? getDutyRecord(logs, now).periods : []
  const drives = periods.filter(
    ({ dutyStatus, start }) => isDriving(dutyStatus) && start >= windowStart,
  )
  const violations = excesses.flatMap(excess =>
    drives.flatMap(drive => {
      const start = Math.max(drive.start, excess.start)
      const end = Math.min(drive.end, excess.end)
      // Limits are checked to the second. A driver who stops when the time is up may be some
      // milliseconds late.
      if (truncatedDiff(start, end) <= 0) return []
      const type = excess.isPending
        ? ViolationTypes.HOSPendingViolation
        : ViolationTypes.HOSViolation
      const eldEventSeqNo = findEventNo(logs, drive.start)
      return [{ type, subtype: excess.subtype, start, end, eldEventSeqNo }]
    }),
  )
  const warnings = excesses.map(({ subtype, start, end, isPending }) => ({
    type: isPending ? ViolationTypes.HOSPendingWarning : ViolationTypes.HOSWarning,
    subtype,
    start,
    end,
    eldEventSeqNo: null,
  }))
  const issues = [...violations, ...warnings].map(issue => ({
    ...issue,
    // For some issues, a future end is already known, but it may still change.
    end: issue.end < now.epochMilliseconds ? issue.end : Number.POSITIVE_INFINITY,
    hosRulesRevision: rules.revision,
  }))
  return { issues, cycles, shifts }
}

function findExcesses(cycles: readonly Cycle[], shifts: readonly Shift[], windowStart: number) {
  const excesses: Excess[] = []
  const add = (
    subtype: string,
    startTime: Temporal.Instant | null,
    endTime: Temporal.Instant | null,
    isPending = false,
  ) => {
    if (!startTime) return
    const start = startTime.epochMilliseconds
    const end = endTime?.epochMilliseconds ?? Number.POSITIVE_INFINITY
    // Cycles overlap, and so do the shifts before and after a split break.
    const earlier = excesses.find(
      other => other.subtype === subtype && other.isPending === isPending && other.end >= start,
    )
    if (earlier) earlier.end = Math.max(earlier.end, end)
    else excesses.push({ subtype, start, end, isPending })
  }

  const { DutyCycle, DutyShift, DrivingLimit, DrivingBreak } = ViolationSubtypes
  const isInWindow = (time: Temporal.Instant | null) =>
    time !== null && time.epochMilliseconds > windowStart
  for (const cycle of cycles) {
    if (!isInWindow(cycle.onDutyViolationAt)) continue
    add(DutyCycle, cycle.onDutyViolationAt, cycle.onDutyViolationEndsAt)
  }
  for (const shift of shifts) {
    const { endTime, shiftTimeViolationIsPending: isPending } = shift
    if (endTime && !isInWindow(endTime)) continue
    const endsAt = shift.shiftOrDrivingTimeViolationEndsAt
    add(DutyShift, shift.shiftTimeViolationAt, endsAt, isPending)
    add(DrivingLimit, shift.drivingTimeViolationAt, endsAt, isPending)
    add(DrivingBreak, shift.breakViolationAt, shift.breakViolationEndsAt ?? endTime)
  }
  return excesses
}

/** Returns the number of the driver's last event up to a time. */
function findEventNo(logs: readonly DailyLog[], time: number) {
  for (const log of logs.toReversed()) {
    const events = getEventTimes(log)
    if (events.length > 0 && events[0].time <= time) {
      return events.findLast(event => event.time <= time)!.sequenceNo
    }
  }
  return null
}

const getEventTimes = remember((log: DailyLog) =>
  log.activeEldEvents.map(({ eventDateTime, sequenceNo }) => ({
    time: eventDateTime.epochMilliseconds,
    sequenceNo,
  })),
)
