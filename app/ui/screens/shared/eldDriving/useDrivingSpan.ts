import type { EditedEvent } from 'app/reducers/wizard/reviewLog'
import { useAppSelector } from 'app/ui/hooks/store'
import { useLogClock } from 'app/ui/hooks/useLogClock'
import { useMemo } from 'react'
import { findDrivingSpan } from './drivingSpan'

const none: readonly EditedEvent[] = []

/** The driving under edit. Where it goes on, its end stays the time at which it was worked out. */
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
