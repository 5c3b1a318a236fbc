import { MAX_DEVICE_CLOCK_DRIFT_MS } from '../../ApplicationError'
import type { DailyLog } from '../DailyLog'
import type { ELDEvent } from '../ELDEvents'
import { EventRecordOrigin } from '../eldEventCodes'
import { getOriginalSourceEvent } from './dutyStatusEvents'
import { isStatusChange } from './statusChanges'

/** Later than now, even by a clock that is a little ahead. */
export const isAhead = (time: Temporal.Instant) =>
  time.epochMilliseconds > Date.now() + MAX_DEVICE_CLOCK_DRIFT_MS

/** The driver has entered them while the phone's clock was far ahead, or it is wrong now. */
export const findEntriesAhead = (log: DailyLog): readonly ELDEvent[] =>
  log.activeEldEvents.filter(
    event =>
      isAhead(event.eventDateTime) &&
      isStatusChange(event) &&
      [event, getOriginalSourceEvent(event, log.eldEvents)].every(
        ({ eventRecordOrigin }) => eventRecordOrigin === EventRecordOrigin.DriverEdit,
      ),
  )
