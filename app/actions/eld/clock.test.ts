/*
 * Checks which status counts when the phone's clock or its logs are out of step with the last
 * recorded change. The clock starts at noon for each test, and two tests record a status there and
 * then set the clock back: a short way back is accepted, a longer one is refused.
 */
import { maybeCreateDailyLog } from 'app/actions/dailyLog'
import { getCurrentStatus, recordStatus } from 'app/actions/eld/recordStatus'
import { startPhone, startPhoneWithDriver } from 'simulation/testing/phone'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const noon = Date.parse('2026-05-12T12:00:00-05:00')
const minutes = 60_000

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: noon }))
afterEach(() => void vi.useRealTimers())

const onDuty = { dutyStatus: 4, useType: 0 }
const yardMove = { dutyStatus: 4, useType: 2 }
const offDuty = { dutyStatus: 1, useType: 0 }

test('the latest tap sets the status even if the clock is a little behind', async () => {
  const phone = await startPhoneWithDriver()
  const { dispatch, folder, getState } = phone
  await dispatch(recordStatus(onDuty, 'before', 'Depot'))
  // The clock now stands still at 11:31, before the entry of 12:00, so only the order of the taps
  // can decide.
  vi.setSystemTime(noon - 29 * minutes)
  for (const status of [offDuty, yardMove, offDuty, onDuty, yardMove]) {
    await dispatch(recordStatus(status, 'after', 'Depot'))
    expect(getCurrentStatus(getState())).toEqual(status)
  }
  await phone.end()
  expect(getCurrentStatus((await startPhone(folder)).getState())).toEqual(yardMove)
})

test('the driver sees which log entry blocks a change if the clock is far behind', async () => {
  const { dispatch, getState } = await startPhoneWithDriver()
  await dispatch(recordStatus(onDuty, 'before', 'Depot'))
  const { dailyLogs } = getState()
  vi.setSystemTime(noon - 31 * minutes)
  await expect(dispatch(recordStatus(offDuty, 'after', 'Depot'))).rejects.toThrow(
    'Your log already has ON DUTY NOT DRIVING at 12:00 PM on May 12, which is in the future.',
  )
  // This compares the object itself, because a refused change must not even replace the logs with
  // equal ones.
  expect(getState().dailyLogs).toBe(dailyLogs)
})

test('a log that was created too early does not block a status change', async () => {
  const { dispatch, getState } = await startPhoneWithDriver()
  // Tomorrow's log is now the newest one, while the clock still shows May 12.
  await dispatch(maybeCreateDailyLog('2026-05-13'))
  await dispatch(recordStatus(onDuty, 'after', 'Depot'))
  expect(getCurrentStatus(getState())).toEqual(onDuty)
})
