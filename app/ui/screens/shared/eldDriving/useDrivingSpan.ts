import type { EditedEvent } from 'app/reducers/wizard/reviewLog'
import { useAppSelector } from 'app/ui/hooks/store'
import { useLogClock } from 'app/ui/hooks/useLogClock'
import { useMemo } from 'react'
import { findDrivingSpan } from './drivingSpan'

const none: readonly EditedEvent[] = []

/**
 * Returns the driving being edited. If it continues, it ends at the time of the last calculation.
 */
export function useDrivingSpan(sequenceNo: number) {
  const dailyLogs = useAppSelector(state => state.dailyLogs)
  const logDate = useAppSelector(state => state.wizard.reviewLog?.logDate ?? '')
  const events = useAppSelector(state => state.wizard.reviewLog?.dutyStatusEvents ?? none)
  const getNow = useLogClock()
  return useMemo(
    () => findDrivingSpan(dailyLogs, logDate, events, sequenceNo, getNow()),
    [dailyLogs, logDate, events, sequenceNo, getNow],
  )
}
