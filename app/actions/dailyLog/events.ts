import { assert } from 'app/core/assert'
import { EventCode, EventRecordOrigin } from 'app/models/log/eldEventCodes'
import { type ELDEvent, ELDEvents } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { updateDailyLogs } from './updateDailyLogs'

/** Gives the event as stored. */
export const addEldEvent = (
  eldEvent: ELDEvent,
  date: string,
  changeRequestId: string | null = null,
): AsyncAction<ELDEvent> =>
  updateDailyLogs(updater => {
    updater.changeRequestId = changeRequestId
    return updater.addEldEvent(date, eldEvent).payload
  })

export const markUserLogin = () => addLoginEvent(EventCode.DriverLoginLogout.Login)
export const markUserLogout = () => addLoginEvent(EventCode.DriverLoginLogout.Logout)

const addLoginEvent = (eventCode: number): AsyncAction =>
  updateDailyLogs(updater => {
    assert(updater.today, 'no daily log for today')
    const eventDateTime = Temporal.Now.instant()
    // A phone that slept over midnight has not begun the day yet.
    const { date } = updater.getOrCreateDailyLogForTime(eventDateTime)
    const event = new ELDEvents.DriverLoginLogout({
      eventCode,
      eventRecordOrigin: EventRecordOrigin.Automatic,
      eventDateTime,
    })
    updater.addEldEvent(date, event)
  })
