import { EventSources } from 'app/models/log/dailyLogConstants'
import { isAhead } from 'app/models/log/dailyLogUtils'
import { EditEldEventErrorTypes } from 'app/models/log/EditEldEventError'
import {
  findEndedEvent,
  getOwnEvents,
  getStatusBefore,
  getStatusChanges,
  isClose,
  isLeadIn,
  isLocked,
  isRecordedDriving,
  isYMPC,
} from './dayRules'
import type { EditedDay, EditRefusal, EventEdit, ListedEvent } from './EventEdit'
import { followUseTypes } from './followUseTypes'

export function deleteLogEntry(day: EditedDay, token: number): EventEdit | EditRefusal {
  const changes = getStatusChanges(day)
  const index = changes.findIndex(event => event.token === token)
  const event = changes.at(index)
  if (index < 0 || !event) return EditEldEventErrorTypes.DeleteEventNotFound
  if (isEntryAhead(event)) {
    const entry = getOwnEvents(day).filter(part => isEntryAhead(part) && isClose(part, event))
    return { removed: entry, inserted: [], event: null }
  }
  if (isLocked(day, event.time)) return EditEldEventErrorTypes.EventTimeLocked

  const previous = changes[index - 1] ?? getStatusBefore(day, event.time)
  if (isRecordedDriving(day, event)) return EditEldEventErrorTypes.DeleteEldDrivingEvent
  if (isRecordedDriving(day, previous)) return EditEldEventErrorTypes.DeleteAffectsEldDrivingTime
  const events = getOwnEvents(day)
  const ended = findEndedEvent(events.slice(0, events.indexOf(event)), event.time) ?? previous
  const isSame =
    event.dutyStatus === ended.dutyStatus && event.eventCodes.status === ended.eventCodes.status
  if ((isYMPC(event) || isYMPC(ended)) && !isSame) {
    return EditEldEventErrorTypes.DeleteAffectsYMPC
  }
  if (isLeadIn(day, event)) return EditEldEventErrorTypes.DeleteAffectsYMPC

  // If the event is part of a yard move or personal conveyance, that continues without it and ends
  // when it did before. So nothing after it changes.
  const followUp = isYMPC(event)
    ? { removed: [], inserted: [] }
    : followUseTypes(events, event.time, event.dutyStatus, day.nextToken)
  return { ...followUp, removed: [...followUp.removed, event], event: null }
}

/**
 * Returns true if the driver made the entry while the phone's clock was ahead. It can be deleted
 * regardless of what that affects, because none of it has happened yet.
 */
const isEntryAhead = ({ originalEventSource, time }: ListedEvent) =>
  originalEventSource === EventSources.Driver && isAhead(time)
