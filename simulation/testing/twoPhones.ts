import { updateDailyLogs } from 'app/actions/dailyLog'
import { certifyDailyLog } from 'app/actions/eld'
import { continueLogoutAfterFailure, markUserAsLoggedOut } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { DailyLog, ELDEvents } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { findDemoDriver } from 'simulation/backend/seed'
import { expect } from 'vitest'
import { work } from './notes'
import { logIn, startLoggedInPhone, startPhoneOf } from './office'

// Helpers for tests of a driver with several phones.

export type Phone = Awaited<ReturnType<typeof startPhoneOf>>

/** Starts two phones that know the driver. The driver isn't logged in on either of them. */
export async function startTwoPhones() {
  const phone = await startLoggedInPhone()
  await work(phone, 'note 0')
  await phone.dispatch(markUserAsLoggedOut())
  const other = await startPhoneOf(phone.server)
  await logIn(other)
  await other.dispatch(markUserAsLoggedOut())
  return { phone, other, server: phone.server }
}

/** Logs the driver in for a single change of duty status. */
export async function changeStatusOn(phone: Phone, note: string, status?: number) {
  await logIn(phone)
  await work(phone, note, status)
  await phone.dispatch(markUserAsLoggedOut())
}

/** Logs the driver out, although not everything has been sent. */
export async function leave({ dispatch }: Pick<Phone, 'dispatch'>) {
  await expect(dispatch(markUserAsLoggedOut())).rejects.toThrow()
  await dispatch(continueLogoutAfterFailure())
}

/** Lets the phone notice that the driver was elsewhere and log out, then logs the driver in. */
export async function returnTo(phone: Phone) {
  await loseDriver(phone)
  await logIn(phone)
  await phone.dispatch(forceSync())
}

export async function loseDriver({ dispatch, getState }: Pick<Phone, 'dispatch' | 'getState'>) {
  await dispatch(forceSync(Object.values(SyncResources))).catch(() => {})
  await expect.poll(() => getState().user!.isLoggedIn).toBe(false)
}

/** Records a duty status like a module. */
export const record = ({ dispatch }: Phone, eventCode: number, annotation: string) =>
  dispatch(
    updateDailyLogs(updater => {
      const eventDateTime = Temporal.Now.instant()
      const { date } = updater.getOrCreateDailyLogForTime(eventDateTime)
      const values = { eventCode, eventRecordOrigin: 1, eventDateTime, annotation }
      updater.addEldEvent(date, new ELDEvents.DutyStatusChange(values))
    }),
  )

export const sign = (
  { dispatch, getState }: Pick<Phone, 'dispatch' | 'getState'>,
  date: string,
) => {
  const { currentVehicle: vehicle } = getState().dailyLogs.byDate[date]
  return dispatch(certifyDailyLog(date, 'image', { vehicleType: 'dailyLog', vehicle }))
}

/** Returns the driver's logs as the backend has them. */
export const getSentLogs = ({ db }: BackendServer) =>
  db.getLogBook(findDemoDriver(db).id).logs.map(log => DailyLog.fromBackend(log))
