import { MAX_DEVICE_CLOCK_DRIFT_MS } from '../../ApplicationError'
import type { DailyLog } from '../DailyLog'
import type { ELDEvent } from '../ELDEvents'
import { EventRecordOrigin } from '../eldEventCodes'
import { getOriginalSourceEvent } from './dutyStatusEvents'
import { isStatusChange } from './statusChanges'

/** Returns true if a time is in the future, even for a clock that is slightly ahead. */
export const isAhead = (time: Temporal.Instant) =>
  time.epochMilliseconds > Date.now() + MAX_DEVICE_CLOCK_DRIFT_MS

/**
 * Returns the driver's entries that are in the future. The phone's clock was far ahead when the
 * driver made them, or it is wrong now.
 */
export const findEntriesAhead = (log: DailyLog): readonly ELDEvent[] =>
  log.activeEldEvents.filter(
    event =>
      isAhead(event.eventDateTime) &&
      isStatusChange(event) &&
      [event, getOriginalSourceEvent(event, log.eldEvents)].every(
        ({ eventRecordOrigin }) => eventRecordOrigin === EventRecordOrigin.DriverEdit,
      ),
  )
