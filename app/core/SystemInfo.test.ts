/*
 * Tests the names and versions that `SystemInfo` reports for different phones. The tests overwrite
 * fields of the shared `deviceInfo`, then call `initialize` to have them read again.
 */
import { deviceInfo } from 'app/platform/deviceInfo'
import { expect, test } from 'vitest'
import { SystemInfo } from './SystemInfo'

const phone = { appBuildNumber: '77', osVersion: '14.1', brand: 'Acme', model: 'Road 5' }

test('the user agent is available after `initialize`, and the phone keeps its unique ID', async () => {
  // This has to run before anything in this file calls `initialize`, because the loaded values
  // stay for the following tests.
  expect(() => SystemInfo.userAgent).toThrow('call SystemInfo.initialize() first')
  await SystemInfo.initialize()
  const { uniqueId } = SystemInfo
  await SystemInfo.initialize()
  expect(SystemInfo.uniqueId).toBe(uniqueId)
})

test.each([
  ['android', 2.625, 'Korvanta/77 (Acme Road 5; Android 14.1/34; Scale/2.63)'],
  ['ios', 3, 'Korvanta/77 (Road 5; iOS 14.1; Scale/3.00)'],
])('the user agent on %s names app, phone and system', async (os, screenScale, userAgent) => {
  Object.assign(deviceInfo, phone, { os, screenScale, getApiLevel: async () => 34 })
  await SystemInfo.initialize()
  expect(SystemInfo.userAgent).toBe(userAgent)
})

test('a phone without a name is called by its model', async () => {
  Object.assign(deviceInfo, phone, { getDeviceName: async () => 'unknown' })
  await SystemInfo.initialize()
  // The brand is left out here, on Android as well.
  expect(SystemInfo.deviceName).toBe('Road 5')
})
