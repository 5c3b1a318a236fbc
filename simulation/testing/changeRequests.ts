/*
 * Prepares a log book whose past day already holds a vehicle and four duty statuses, and adds
 * readers for that day's change requests and active statuses. The clock is set before the book
 * opens, and the daily log is created before events are added to it. The people, the vehicle
 * request and the time helpers share the one fixed date.
 */
import { maybeCreateDailyLog, updateDailyLogs } from 'app/actions/dailyLog'
import { ChangeRequests, DailyLogEvents, ELDEvents } from 'app/models/ModelRegistry'
import { getChangeRequestsAtDates } from 'app/services/localStorage/changeRequests'
import type { Services } from 'app/types'
import { startClock } from './clock'
import { openLogBook } from './logBook'

export const date = '2024-03-05'
/**
 * This offset matches Chicago on that date, before daylight saving time starts, so 08:00 here
 * reads as 08:00 again in getStatuses.
 */
export const at = (time: string) => Temporal.Instant.from(`${date}T${time}-06:00`)

export const manager = {
  id: '7',
  role: 'MANAGER',
  first_name: 'Mo',
  last_name: 'Day',
  email: 'm@x',
}
export const coDriver = { ...manager, id: '8', role: 'CO_DRIVER', first_name: 'Bo' }

export const dutyStatus = (eventCode: number, eventDateTime: Temporal.Instant) =>
  new ELDEvents.DutyStatusChange({ eventCode, eventDateTime, eventRecordOrigin: 1 })

/** Opens a log with on duty at 8, driving at 9, on duty at 11 and off duty at 12, two days ago. */
export async function openWithDay(services: Partial<Services> = {}) {
  startClock('2024-03-07T12:00:00-06:00')
  const book = await openLogBook({}, services)
  await book.dispatch(maybeCreateDailyLog(date))
  await book.dispatch(
    updateDailyLogs(updater => {
      const { AddVehicle } = DailyLogEvents
      // The added vehicle and each duty status carry this same ID, which ties the statuses to the
      // vehicle.
      const vehicleInstanceId = `${date}:1`
      const payload = new AddVehicle.Payload({ instanceId: vehicleInstanceId })
      updater.addDailyLogEvent(new AddVehicle({ date, payload }))
      for (const [code, time] of [
        [4, '08:00'],
        [3, '09:00'],
        [4, '11:00'],
        [1, '12:00'],
      ] as const) {
        updater.addEldEvent(date, dutyStatus(code, at(time)).clone({ vehicleInstanceId }))
      }
    }),
  )
  const { db, getLogs, getState } = book
  return {
    ...book,
    // Needs a logged-in user with an ID when it is called.
    getRequests: () => db.dispatch(getChangeRequestsAtDates(getState().user!.id!, [date])),
    /** Returns the active duty statuses, such as "4@08:00". */
    getStatuses: () =>
      getLogs()
        .flatMap(log => log.activeEldEvents)
        .map(({ eventCode, eventDateTime }) => {
          const time = eventDateTime.toZonedDateTimeISO('America/Chicago').toPlainTime()
          return `${eventCode}@${time.toString({ smallestUnit: 'minute' })}`
        })
        .join(' '),
  }
}

export const vehicle = new ChangeRequests.AssignEldEventsVehicle({ vehicleVin: 'VIN' })
