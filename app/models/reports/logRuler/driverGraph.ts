import { DutyStatus, EventSources } from 'app/models/log/dailyLogConstants'
import { type Canvas, createLine, formatMinutes, rows, type TextElement } from './elements'

/** A duty status that lasts from `time`, in milliseconds, to the next change. */
export interface StatusChange {
  time: number
  dutyStatus: DutyStatus
  /** Who recorded the change, and with which duty status, before any edits. */
  originalEventSource?: string | null
  originalEventDutyStatus?: string | null
}

/**
 * Draws the changes of duty status. The last one lasts until `end`. If the driver is driving then,
 * `inViolation` marks this status as a violation.
 */
export function drawDriverGraph(
  changes: readonly StatusChange[],
  end: number,
  inViolation: boolean,
  { toX, getStatusColor }: Canvas,
) {
  return changes.flatMap((change, index) => {
    const { time, dutyStatus } = change
    if (!dutyStatus) return []
    const next = changes[index + 1]
    const { y, color } = rows[dutyStatus]
    const violates = inViolation && !next && dutyStatus === DutyStatus.Driving
    const stroke = getStatusColor(violates ? 'drivingViolation' : color)
    const [x1, x2] = [toX(time), toX(next?.time ?? end)]
    const line = createLine({ key: `h${index}`, x1, y1: y, x2, y2: y }, stroke, getDashes(change))
    const previous = changes[index - 1]?.dutyStatus
    if (!previous) return [line]
    const fromPrevious = { key: `v${index}`, x1, y1: rows[previous].y, x2: x1, y2: y }
    return [createLine(fromPrevious, stroke), line]
  })
}

/**
 * Labels each stretch of personal conveyance and yard moves, because the law requires that they can
 * be told apart.
 */
export function nameSpecialUses(
  changes: readonly StatusChange[],
  end: number,
  { toX, getStatusColor }: Canvas,
): TextElement[] {
  const isSame = (a?: StatusChange, b?: StatusChange) => a?.dutyStatus === b?.dutyStatus
  return changes.flatMap((change, index) => {
    const { time, dutyStatus } = change
    const text = specialUseNames[dutyStatus]
    if (!text || !dutyStatus || isSame(changes[index - 1], change)) return []
    const next = changes.slice(index).find(later => !isSame(later, change))
    const { y, color } = rows[dutyStatus]
    const position = { key: `u${index}`, x1: toX(time), y1: y, x2: toX(next?.time ?? end), y2: y }
    return [{ ...position, text, color: getStatusColor(color) }]
  })
}

const specialUseNames: Partial<Record<DutyStatus, string>> = {
  [DutyStatus.PersonalConveyance]: 'PC',
  [DutyStatus.YardMove]: 'YM',
}

/**
 * Returns the time in each row from `start` to `end`, such as "10:05", and the total if requested.
 */
export function tallyStatusDurations(
  changes: readonly StatusChange[],
  start: number,
  end: number,
  showTotalHours: boolean,
): string[] {
  const minutes = { offDuty: 0, sleeperBerth: 0, driving: 0, onDuty: 0 }
  for (const [index, { time, dutyStatus }] of changes.entries()) {
    if (!dutyStatus) continue
    const duration = (changes[index + 1]?.time ?? end) - Math.max(time, start)
    minutes[rows[dutyStatus].total] += Math.max(0, duration) / 60_000
  }
  // Round up work and round down rest, so that neither is ever shown in the driver's favor.
  const up = (value: number) => formatMinutes(Math.ceil(value - 0.0001))
  const down = (value: number) => formatMinutes(Math.floor(value + 0.0001))
  const { offDuty, sleeperBerth, driving, onDuty } = minutes
  const labels = [down(offDuty), down(sleeperBerth), up(driving), up(onDuty)]
  if (showTotalHours) labels.push(down(offDuty + sleeperBerth + driving + onDuty))
  return labels
}

function getDashes({ dutyStatus, originalEventSource, originalEventDutyStatus }: StatusChange) {
  const { Driving, PersonalConveyance, YardMove } = DutyStatus
  if (dutyStatus === PersonalConveyance || dutyStatus === YardMove) return [2, 1.5]
  if (dutyStatus !== Driving || !originalEventSource || !originalEventDutyStatus) return []
  const wasRecorded =
    originalEventSource !== EventSources.Driver && originalEventDutyStatus === Driving
  return wasRecorded ? [] : [1.5, 1]
}
