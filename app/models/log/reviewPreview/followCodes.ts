import { DutyStatusEventTypes } from 'app/models/log/dailyLogConstants'
import {
  type ConvertedDailyLog,
  type DutyStatusEvent,
  mapDutyStatus,
} from 'app/models/log/dailyLogUtils'

/**
 * Updates the codes in force at each event, because a change can affect the events after it.
 * Unidentified events don't count, because they don't belong to a driver yet.
 */
export function followCodes(
  events: readonly DutyStatusEvent[],
  { initialDutyStatusEventCodes }: Pick<ConvertedDailyLog, 'initialDutyStatusEventCodes'>,
): readonly DutyStatusEvent[] {
  let { type, status } = initialDutyStatusEventCodes
  return events.map(event => {
    if (event.isUnidentified) return event
    if (event.eventType === DutyStatusEventTypes.UseTypeChange) type = event.eventCodes.type
    else status = event.eventCodes.status
    return { ...event, eventCodes: { type, status }, dutyStatus: mapDutyStatus(status, type) }
  })
}
