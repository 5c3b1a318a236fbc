import { setCurrentDutyStatus } from 'app/actions/eld'
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { demoDriver } from 'simulation/backend/seed'
import { damageSecrets } from 'simulation/testing/damage'
import { startPhone, startPhoneWithDriver } from 'simulation/testing/phone'
import { expect, test, vi } from 'vitest'

type Phone = Awaited<ReturnType<typeof startPhone>>

const record = ({ dispatch }: Phone, note: string) =>
  dispatch(setCurrentDutyStatus(4, true, note, 'Depot'))

const getNotes = ({ getState }: Phone) =>
  getState().dailyLogs.all.flatMap(log => log.eldEvents.flatMap(event => event.annotation ?? []))

/** What the back-end knows once the phone has sent everything. */
async function getRemoteNotes({ backend, dispatch, getState }: Phone) {
  await dispatch(forceSync())
  const { logs } = await backend.getDailyLogs(getState().user!.accessToken!, 16, 0)
  const events = logs.flatMap(log => (log as { eld_events: { annotation?: string }[] }).eld_events)
  return events.flatMap(event => event.annotation ?? [])
}

test('a driver whose secrets are lost has the logs, and logs in again once online', async () => {
  const before = await startPhoneWithDriver()
  await record(before, 'before')
  const notes = getNotes(before)
  await before.end()
  damageSecrets(before.folder, 'appInstall', 'driver')

  const phone = await startPhone(before.folder)
  const { dispatch, getState } = phone
  expect(getNotes(phone)).toEqual(notes)
  await record(phone, 'after')
  await expect(dispatch(forceSync())).rejects.toMatchObject({ code: 'InvalidClientCredentials' })
  await vi.waitFor(() => expect(getState().notifications.autoLogoutFlag).toBe(true))

  await dispatch(login({ ...demoDriver, force: true }))
  await dispatch(markUserAsLoggedIn())
  expect(getNotes(phone)).toEqual([...notes, 'after'])
  expect(await getRemoteNotes(phone)).toEqual([...notes, 'after'])
})
