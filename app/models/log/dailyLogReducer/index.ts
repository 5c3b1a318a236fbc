/*
 * Routes a numbered event to the function that applies it and returns the resulting logs.
 * `dailyLogReducer` compares the event's number with the highest one in the logs, looks up the
 * handler by event type and calls it. Handlers wrapped by `onDay` receive the index of the log for
 * the event's date, while the others find their logs themselves. An error in a handler is logged
 * with the event's details and thrown again.
 */
import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { DailyLog } from '../DailyLog'
import type { DailyLogEvent } from '../DailyLogEvents'
import { EventTypes } from '../dailyLogConstants'
import { closeChangeRequest } from './changeRequests'
import type { DailyLogs } from './changes'
import { addEldEvent, editEldEventStatus } from './eldEvents'
import { addUser, editHeaderFields } from './header'
import { initLog } from './initLog'
import { addLock, releaseLock, updateLockProperties } from './locks'
import { migrateDailyLog } from './migrations'
import { addVehicle, disconnectVehicle } from './vehicles'
import { addViolation, updateViolation } from './violations'

export type { DailyLogs }

type Handler = (logs: DailyLogs, event: DailyLogEvent) => DailyLogs
type DayHandler<E> = (logs: DailyLogs, event: E, index: number) => DailyLogs

const logger = getLogger('app.models.dailyLog.reducer')

/**
 * Two entries don't go through `onDay`: a log that is being initialized isn't in the list yet, and
 * a migration changes a range of days. A new event type needs an entry here, or the reducer
 * throws.
 */
const handlers: Record<string, Handler> = {
  [EventTypes.INIT_LOG]: initLog as Handler,
  [EventTypes.EDIT_HEADER_FIELDS]: onDay('edit headers', editHeaderFields),
  [EventTypes.ADD_USER]: onDay('add users', addUser),
  [EventTypes.ADD_VEHICLE]: onDay('add vehicles', addVehicle),
  [EventTypes.DISCONNECT_VEHICLE]: onDay('disconnect vehicles', disconnectVehicle),
  [EventTypes.ADD_ELD_EVENT]: onDay('add eld events', addEldEvent),
  [EventTypes.EDIT_ELD_EVENT_STATUS]: onDay('edit eld events', editEldEventStatus),
  [EventTypes.CLOSE_CHANGE_REQUEST]: onDay('close a change request', closeChangeRequest),
  [EventTypes.ADD_LOCK]: onDay('add locks', addLock),
  [EventTypes.UPDATE_LOCK_PROPERTIES]: onDay('update locks', updateLockProperties),
  [EventTypes.RELEASE_LOCK]: onDay('release locks', releaseLock),
  [EventTypes.MIGRATE_DAILY_LOG]: migrateDailyLog as Handler,
  [EventTypes.ADD_VIOLATION]: onDay('add violation', addViolation),
  [EventTypes.UPDATE_VIOLATION]: onDay('add violation', updateViolation),
}

/**
 * Applies the next event to a driver's logs, oldest first. Throws if the event doesn't fit, because
 * the logs must always be the result of their numbered events.
 */
export function dailyLogReducer(logs: DailyLogs, event: DailyLogEvent): DailyLogs {
  const { sequenceNo, type, date, payload } = event
  const maxSequenceNo = DailyLog.getMaxSequenceNo(logs)
  const position = `maxSequenceNo=${maxSequenceNo}, eventType=${type}`
  assert(
    sequenceNo !== null && sequenceNo > maxSequenceNo,
    `attempting to apply event=${sequenceNo} before, ${position}`,
  )
  // A gap is only logged, and the event is still applied. If the highest number is 7, event 8
  // passes, event 9 logs an error and passes, and event 7 has already thrown above.
  if (sequenceNo > maxSequenceNo + 1) {
    logger.error(`attempting to apply event=${sequenceNo} with a gap, ${position}`)
  }
  const handler = handlers[type ?? '']
  assert(handler, `unsupported daily log event type=${type}`)
  try {
    return handler(logs, event)
  } catch (error) {
    logger.error(
      `failed to apply daily log event to log with seqno=${sequenceNo}, type=${type}, date=${date}, error=${describeError(error)}, payload=${JSON.stringify(payload)}`,
    )
    throw error
  }
}

function onDay<E extends DailyLogEvent>(change: string, handler: DayHandler<E>): Handler {
  return (logs, event) => {
    const index = DailyLog.findIndexForDate(logs, event.date)
    assert(index >= 0, `cannot ${change} on a missing day`)
    // The cast isn't checked at runtime, so an entry in `handlers` must pair the event type with
    // the function that expects its payload.
    return handler(logs, event as E, index)
  }
}
