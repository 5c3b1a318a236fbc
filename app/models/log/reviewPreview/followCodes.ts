import { DutyStatusEventTypes } from 'app/models/log/dailyLogConstants'
import {
  type ConvertedDailyLog,
  type DutyStatusEvent,
  mapDutyStatus,
} from 'app/models/log/dailyLogUtils'

/** A change may alter what the events after it mean. Unidentified ones are nobody's status yet. */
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
