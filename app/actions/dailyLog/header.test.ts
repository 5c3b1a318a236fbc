/*
 * Tests header changes on a simulated phone whose date is under the test's control. The first test
 * follows an empty trailer list through the backend, a new login and a restart on the next day.
 * The second one saves a header after midnight with the date of the day before.
 */
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn, markUserAsLoggedOut } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { demoDriver } from 'simulation/backend/seed'
import { startPhone, startPhoneWithDriver } from 'simulation/testing/phone'
import { afterEach, expect, test, vi } from 'vitest'
import { computeViolations, saveTripHeader } from '.'

afterEach(() => void vi.useRealTimers())

test('a day without a trailer stays that way in the backend, in storage and on the next day', async () => {
  const noon = Date.parse('2026-05-12T12:00:00-05:00')
  // Only `Date` is faked, so timers keep running while the phone works.
  vi.useFakeTimers({ toFake: ['Date'], now: noon })
  const phone = await startPhoneWithDriver()
  const { backend, dispatch, folder, getState } = phone
  const getTrailers = ({ getState }: Pick<typeof phone, 'getState'>) =>
    getState().dailyLogs.all.map(log => [log.date, log.trailerInfo])
  const save = (trailers: readonly string[]) =>
    dispatch(saveTripHeader('2026-05-12', { shippingInfo: 'BOL 7', trailers, coDriver: null }))
  await save([])
  const { maxSequenceNo } = getState().dailyLogs
  // Saving the same header again must find no differences. An unchanged sequence number shows that
  // no event was recorded.
  await save([])
  expect(getState().dailyLogs.maxSequenceNo).toBe(maxSequenceNo)

  await dispatch(forceSync())
  const { logs } = await backend.getDailyLogs(getState().user!.accessToken!, 2, 0)
  // The day before keeps its trailer, so the null belongs to the changed day alone.
  expect(logs).toMatchObject([{ trailer_info: '53-118' }, { trailer_info: null }])
  // The login downloads the logs from the backend.
  await dispatch(markUserAsLoggedOut())
  await dispatch(login(demoDriver))
  await dispatch(markUserAsLoggedIn())
  expect(getTrailers(phone).at(-1)).toEqual(['2026-05-12', null])
  // The first phone has to end before another one starts on the same folder.
  await phone.end()

  vi.setSystemTime(noon + 24 * 3_600_000)
  const restarted = await startPhone(folder)
  expect(getTrailers(restarted).slice(-2)).toEqual([
    ['2026-05-12', null],
    ['2026-05-13', null],
  ])
  // The violations are calculated first, as the check below would otherwise prove little.
  await restarted.dispatch(computeViolations())
  const today = restarted.getState().dailyLogs.today!
  expect(today.violations.map(({ subtype }) => subtype)).not.toContain('MISSING_TRAILER')
})

test("a driver whose phone slept over midnight changes the new day's header", async () => {
  const evening = Date.parse('2026-05-12T23:50:00-05:00')
  vi.useFakeTimers({ toFake: ['Date'], now: evening })
  const { dispatch, getState } = await startPhoneWithDriver()
  const { today } = getState().dailyLogs
  // It is now 00:50 on May 13, but `today` still holds the log of May 12, whose date is passed on.
  vi.setSystemTime(evening + 3_600_000)
  const header = { shippingInfo: 'BOL 7', trailers: ['53-7'], coDriver: null }
  await dispatch(saveTripHeader(today!.date, header))
  const { all } = getState().dailyLogs
  // The old day must keep the values it had before, and the header must land in a newly created
  // log.
  expect(all.slice(-2)).toMatchObject([today, { date: '2026-05-13', trailerInfo: '53-7' }])
})
