import { truncatedDiff } from 'app/models/hos/dutyPeriods'
import type { HOS } from 'app/models/ModelRegistry'
import type { State } from 'app/types'

type Counted = 'consecutiveOffDutyTime' | 'consecutiveNonDrivingTime'

const UNKNOWN = '--:--:--'
const MAX_HOURS = 48

/** Returns how long the driver has been off duty, or hasn't driven, across all status changes. */
export function getConsecutiveText(hos: HOS, counted: Counted, now: number) {
  const seconds = countConsecutive(hos, counted, now)
  if (seconds === null) return UNKNOWN
  return hasManyHours(seconds) ? `${Math.floor(seconds / 86_400)} DAYS` : formatCounter(seconds)
}

/**
 * Returns when the current status started. Personal conveyance starts and ends during time off
 * duty, so its changes count, too.
 */
export function getStatusStart({ violations: { hos }, dailyLogs: { today } }: State) {
  const times = [hos?.dutyStatusChangedAt, today?.useTypeChangedAt]
  return Math.max(...times.map(time => time?.epochMilliseconds ?? 0))
}

/**
 * Returns how long the current off-duty status has lasted, or an empty text if that is unknown or
 * very long.
 */
export function getCurrentOffDutyText(hos: HOS, startedAt: number, now: number) {
  const total = countConsecutive(hos, 'consecutiveOffDutyTime', now)
  if (total === null) return ''
  const seconds = truncatedDiff(startedAt, now)
  if (hasManyHours(seconds)) return ''
  return seconds > total
    ? getConsecutiveText(hos, 'consecutiveOffDutyTime', now)
    : formatCounter(seconds)
}

/** Returns the seconds counted until now, or null if there is no history to count from. */
function countConsecutive(hos: HOS, counted: Counted, now: number) {
  const counter = hos[counted] ?? -1
  return counter < 0 ? null : counter + truncatedDiff(hos.updatedAt.epochMilliseconds, now)
}

const hasManyHours = (seconds: number) => Math.floor(seconds / 3600) > MAX_HOURS

function formatCounter(count: number) {
  const seconds = Math.max(0, count)
  const hours = Math.floor(seconds / 3600)
  const rest = [Math.floor(seconds / 60) % 60, seconds % 60]
  return [hours || '00', ...rest.map(part => String(part).padStart(2, '0'))].join(':')
}
