/*
 * Builds the edit for an event of special use, which is found by its token. The kind of the event
 * isn't checked here, so the caller has to choose this function for the right events.
 */
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { EditEldEventErrorTypes } from 'app/models/log/EditEldEventError'
import { EventCode } from 'app/models/log/eldEventCodes'
import { isLocked } from './dayRules'
import type { EditedDay, EditRefusal, EventEdit, EventEntry } from './EventEdit'

/**
 * Changes the values of personal conveyance or a yard move, or turns one into the other. The time
 * can't be changed.
 */
export function updateSpecialUseTypeLogEntry(
  day: EditedDay,
  token: number,
  time: Temporal.Instant,
  entry: EventEntry,
): EventEdit | EditRefusal {
  const event = day.events.find(event => event.token === token)
  if (!event) return EditEldEventErrorTypes.EditEventNotFound
  if (isLocked(day, event.time)) return EditEldEventErrorTypes.EventTimeLocked
  if (!event.time.equals(time)) return EditEldEventErrorTypes.ChangeYMPCEventTime
  // A missing location equals an empty one, so leaving the field blank keeps the coordinates.
  const isRelocated = entry.location !== (event.location ?? '')
  // The order matters: the later spreads override the recorded position and codes. A condition
  // that is false adds nothing.
  const edited = {
    ...event,
    ...entry,
    ...(isRelocated && { latitude: 'M', longitude: 'M', dxSinceLastFix: 0 }),
    ...(entry.dutyStatus !== event.dutyStatus && { eventCodes: toCodes(entry) }),
  }
  return { removed: [], inserted: [], edited, event: edited, isTrial: true }
}

const { UseTypeChange, DutyStatusChange } = EventCode

/**
 * Any status other than a yard move gets the codes of personal conveyance, with off duty beneath
 * it instead of on duty.
 */
const toCodes = ({ dutyStatus }: EventEntry) =>
  dutyStatus === DutyStatus.YardMove
    ? { type: UseTypeChange.YardMoves, status: DutyStatusChange.OnDuty }
    : { type: UseTypeChange.APU, status: DutyStatusChange.OffDuty }
