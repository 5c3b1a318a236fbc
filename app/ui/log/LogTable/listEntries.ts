import { isBefore } from 'app/core/time/instant'
import { DutyStatusEventTypes, LogRenderEventTypes } from 'app/models/log/dailyLogConstants'
import { type DutyStatusEvent, sortLogEntries } from 'app/models/log/dailyLogUtils'

interface Span {
  logStartTime: Temporal.Instant
  logEndTime: Temporal.Instant
}

export type RenderEventType = (typeof LogRenderEventTypes)[keyof typeof LogRenderEventTypes]

/**
 * Returns the entries for a day's table, newest first. The last one is the status in which the day
 * started.
 */
export function listEntries(
  entries: readonly DutyStatusEvent[],
  { logStartTime, logEndTime }: Span,
  renderEventType: RenderEventType,
): readonly DutyStatusEvent[] {
  const { All, Unidentified } = LogRenderEventTypes
  const shown = entries.filter(
    ({ isUnidentified = false }) =>
      renderEventType === All || isUnidentified === (renderEventType === Unidentified),
  )
  const sorted = sortLogEntries(shown, false)
  const first = sorted.findIndex(({ time }) => isBefore(time, logStartTime))
  return (first < 0 ? sorted : sorted.slice(0, first + 1)).filter(
    ({ time, dutyStatus }, index) =>
      dutyStatus && !(index === 0 && time.epochMilliseconds === logEndTime.epochMilliseconds),
  )
}

/**
 * Returns false for changes of the use type. They are drawn, but the driver can't edit them
 * separately, because they belong to the status change next to them.
 */
export const isDutyStatusChange = ({ eventType }: Partial<DutyStatusEvent>) =>
  !eventType || eventType === DutyStatusEventTypes.DutyStatusChange
