/*
 * Wraps single changes to the logs as actions to dispatch: adding or deleting an event, and
 * recording a login or logout. The callback given to `updateDailyLogs` makes the change on the
 * updater, and what it returns becomes the action's result. The login actions also work out the
 * time and day themselves, while the others get the date from the caller.
 */
import { assert } from 'app/core/assert'
import { EventCode, EventRecordOrigin } from 'app/models/log/eldEventCodes'
import { getLogNow } from 'app/models/log/logClock'
import { getRecordingTime } from 'app/models/log/recordingTime'
import { type DailyLogEvent, type ELDEvent, ELDEvents } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { updateDailyLogs } from './updateDailyLogs'

export const addDailyLogEvent = <E extends DailyLogEvent>(event: E): AsyncAction<E> =>
  updateDailyLogs(updater => updater.addDailyLogEvent(event))

/** Returns the event as stored. */
export const addEldEvent = (
  eldEvent: ELDEvent,
  date: string,
  changeRequestId: string | null = null,
): AsyncAction<ELDEvent> =>
  updateDailyLogs(updater => {
    // The ID travels on the updater instead of being an argument of `addEldEvent`, so it has to be
    // set before the event is added.
    updater.changeRequestId = changeRequestId
    return updater.addEldEvent(date, eldEvent).payload
  })

export const deleteEldEvent = (
  sequenceNo: number,
  date: string,
  changeRequestId: string | null = null,
) =>
  updateDailyLogs(updater => {
    updater.changeRequestId = changeRequestId
    return updater.deleteEldEvent(date, sequenceNo)
  })

export const markUserLogin = () => addLoginEvent(EventCode.DriverLoginLogout.Login)
export const markUserLogout = () => addLoginEvent(EventCode.DriverLoginLogout.Logout)

const addLoginEvent = (eventCode: number): AsyncAction =>
  updateDailyLogs(updater => {
    // This may still be yesterday's log. The event's own day follows from its time below.
    assert(updater.today, 'no daily log for today')
    const eventDateTime = getRecordingTime(updater.dailyLogs, getLogNow(updater.state))
    // If the phone has slept past midnight, the log of the new day doesn't exist yet.
    const { date } = updater.getOrCreateDailyLogForTime(eventDateTime)
    const event = new ELDEvents.DriverLoginLogout({
      eventCode,
      eventRecordOrigin: EventRecordOrigin.Automatic,
      eventDateTime,
    })
    updater.addEldEvent(date, event)
  })
