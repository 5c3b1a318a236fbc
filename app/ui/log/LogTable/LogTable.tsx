/*
 * Renders a day's entries as pressable rows, newest first. listEntries filters and sorts them, and
 * each row then takes its end time from the row above it, which is the next newer entry. The
 * newest row has no such neighbor and ends now or at the end of the day. The only state kept here
 * is the index of the row that was pressed last.
 */
import { isBefore } from 'app/core/time/instant'
import { DutyStatus, LogRenderEventTypes } from 'app/models/log/dailyLogConstants'
import { type DutyStatusEvent, eventIsMissingLocation } from 'app/models/log/dailyLogUtils'
import { DrivingStatus } from 'app/models/log/violationConstants'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { useLogClock } from 'app/ui/hooks/useLogClock'
import type { RulerDay } from 'app/ui/log/LogRuler'
import { useDeferredValue, useMemo, useState } from 'react'
import { View } from 'react-native'
import { describeEventBlock, LogEventBlock, type LogEventBlockProps } from './LogEventBlock'
import { isDutyStatusChange, listEntries, type RenderEventType } from './listEntries'

export interface LogTableProps {
  log: Pick<RulerDay, 'timezone' | 'logStartTime' | 'logEndTime'>
  logEntries: readonly DutyStatusEvent[]
  /** Receives the entry and its index in the table. */
  onPress?: (entry: DutyStatusEvent, index: number) => unknown
  /** If false, a press shows or hides the entry's notes. */
  editable?: boolean
  /** If this is a violation and the newest status is driving, it is red. */
  drivingStatus?: DrivingStatus
  /** Extends the newest status until now. */
  forToday?: boolean
  renderEventType?: RenderEventType
}

/**
 * Number of rows in the very first render. The complete list follows in a deferred render.
 */
const rowsInSight = 4

/** Lists a day's duty statuses, the newest first. */
export function LogTable({
  log,
  logEntries,
  onPress,
  editable = true,
  drivingStatus = DrivingStatus.Normal,
  forToday = false,
  renderEventType = LogRenderEventTypes.Driver,
}: LogTableProps) {
  const { timezone, logStartTime, logEndTime } = log
  const getNow = useLogClock()
  // Index of the row whose notes are open, or -1 for none.
  const [selected, setSelected] = useState(-1)
  // The memo keeps the same array while its inputs are unchanged. A new array on every render
  // would make useDeferredValue schedule another render each time.
  const listed = useMemo(
    () => listEntries(logEntries, { logStartTime, logEndTime }, renderEventType),
    [logEntries, logStartTime, logEndTime, renderEventType],
  )
  // Show the first screenful without waiting for the rest of a long day.
  const entries = useDeferredValue(listed, listed.slice(0, rowsInSight))
  const now = getNow()
  // The earlier of now and the end of the day. Today at 15:00 the newest status reaches 15:00, but
  // once the day is over it stops at logEndTime.
  const end = forToday && isBefore(now, logEndTime) ? now : logEndTime
  return entries.map((entry, index) => {
    // Undefined for the first row, which is how the newest entry is recognized below.
    const newer = entries[index - 1]
    // The status in which the day started may have begun earlier: one from 22:00 the evening
    // before is drawn from the start of the day.
    const startTime = isBefore(entry.time, logStartTime) ? logStartTime : entry.time
    // The newest entry may lie after now, for example 10:00 when the clock says 9:58. It then ends
    // at its own start, so its duration is zero and not negative.
    const block: LogEventBlockProps = {
      startTime,
      endTime: newer?.time ?? (isBefore(end, startTime) ? startTime : end),
      timezone,
      dutyStatus: entry.dutyStatus,
      startLocation: entry.location,
      missingStartLocation: eventIsMissingLocation(entry),
      eventSource: entry.eventSource,
      drivingViolation:
        !newer &&
        drivingStatus === DrivingStatus.Violation &&
        entry.dutyStatus === DutyStatus.Driving,
      annotation: entry.notes,
      showAnnotation: !editable && index === selected,
      linkAbove: index > 0,
      linkBelow: index < entries.length - 1,
    }
    // Pressing the selected row again clears the selection. The index is tracked in an editable
    // table too, but showAnnotation ignores it there.
    const press = () => {
      setSelected(index === selected ? -1 : index)
      return onPress?.(entry, index)
    }
    // The label describes the whole block, and its content is hidden from screen readers so that
    // it isn't read a second time.
    return (
      <TouchableOpacity
        key={entry.sequenceNo ?? `${entry.time}`}
        aria-label={describeEventBlock(block)}
        disabled={!isDutyStatusChange(entry)}
        onPress={press}
      >
        <View aria-hidden>
          <LogEventBlock {...block} />
        </View>
      </TouchableOpacity>
    )
  })
}
