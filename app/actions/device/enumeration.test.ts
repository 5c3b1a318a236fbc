/*
 * Checks two rules about looking for modules by driving the real store on a simulated clock: when
 * a scan may be restarted, and which simulator host survives the end of the app. The second test
 * starts two phones on one data folder, so what the second phone knows comes from storage.
 */
import { createDataFolder } from 'simulation/testing/application'
import { advanceTime, startClock } from 'simulation/testing/clock'
import { startPhone } from 'simulation/testing/phone'
import { expect, test } from 'vitest'
import { beginEnumeration, restartEnumeration, setEldSimHost } from '.'

test('a scan runs for at least 20 seconds before the driver can restart it', async () => {
  startClock('2024-01-15T14:00:00Z')
  const { dispatch, getState } = await startPhone()
  dispatch(beginEnumeration())
  const { scanStarted } = getState().device
  // At 19 seconds the restart returns early, so `scanStarted` stays the same object. One second
  // later the age is exactly 20, which is no longer too short.
  await advanceTime({ seconds: 19 })
  await dispatch(restartEnumeration())
  expect(getState().device.scanStarted).toBe(scanStarted)
  await advanceTime({ seconds: 1 })
  await dispatch(restartEnumeration())
  expect(getState().device.scanStarted).not.toBe(scanStarted)
  expect(getState().device.isScanning).toBe(true)
})

test('the phone looks for simulated modules at the host that a developer has chosen', async () => {
  const folder = createDataFolder()
  const phone = await startPhone(folder)
  phone.dispatch(setEldSimHost('localhost:4711'))
  phone.dispatch(setEldSimHost('elsewhere', false))
  await phone.end()
  const { devices, getState } = await startPhone(folder)
  expect(getState().device.eldSimHost).toBe('localhost:4711')
  expect(devices.getChannel('sim')?.wsHost).toBe('localhost:4711')
})
