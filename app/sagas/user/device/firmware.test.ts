/*
 * Plays firmware upgrades between a simulated phone and module, with a stubbed `fetch` in place of
 * the firmware service. `start` connects the two, and the app then stores the service's offer in
 * the device info. `beginFirmwareUpgrade` works from that stored offer, while the tests move the
 * clock to let the upgrade proceed. The outcome is checked on both sides, in the store and in the
 * module.
 */
import { createHash } from 'node:crypto'
import { beginFirmwareUpgrade, forceFirmwareCheck, updateDeviceInfo } from 'app/actions/device'
import { markUserAsLoggedOut } from 'app/actions/profile'
import { watchStore } from 'app/core/store'
import { files } from 'app/platform/files'
import { createBluetoothDevices } from 'simulation/testing/bluetooth'
import { advanceTime, runTimersUntil, startClock } from 'simulation/testing/clock'
import { connectModule } from 'simulation/testing/connectModule'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { PtModule } from 'simulation/truck/PtModule'
import { getPtId, PtRadio } from 'simulation/truck/PtRadio'
import { Truck } from 'simulation/truck/Truck'
import { expect, test, vi } from 'vitest'

// Hoisted above the imports, so that the variables are set before a module of the app can read
// them while it loads.
vi.hoisted(() => {
  process.env.FIRMWARE_URL = 'http://firmware.test'
  process.env.FIRMWARE_KEY = 'key-1'
})

type Options = ConstructorParameters<typeof PtModule>[1]

/** 100 full packets, and a last one with a single byte. */
const file = Uint8Array.from({ length: 1901 }, (_, index) => index)
/**
 * The checksum is computed from `file`, so the download passes the app's comparison unless a test
 * overrides it.
 */
const firmware = {
  url: 'firmware.test/87.bin',
  checksum: createHash('md5').update(file).digest('base64'),
  type: 1,
}
/**
 * `%2C` is an encoded comma, so `mvi` stands for '4,1,86' and `bvi` for '2,3'.
 */
const query = 'model=4030&serial=123456&mvi=4%2C1%2C86&bvi=2%2C3'

/**
 * Starts a phone that is connected to a moving truck. The firmware service returns the given offer.
 */
async function start(offer: unknown, options?: Options) {
  startClock('2024-01-15T14:00:00Z')
  const requests: string[] = []
  // Notes each request with its API key, or 'null' if it has none. Addresses that end in `.bin`
  // get the file, and the others get the offer.
  vi.stubGlobal('fetch', async (url: string, { method, headers }: RequestInit) => {
    requests.push(`${method} ${url} ${new Headers(headers).get('X-api-key')}`)
    return new Response(url.endsWith('.bin') ? file : JSON.stringify(offer))
  })
  const truck = new Truck([{ minutes: 600, speed: 88 }], Date.now())
  const module = new PtModule(truck, { modelNumber: '4030', ...options })
  const { central, devices } = createBluetoothDevices(new PtRadio(module))
  const phone = await startPhoneWithDriver({ devices })
  await connectModule(phone)
  await advanceTime({ seconds: 5 })
  // These are functions, because the state changes during a test and each check needs the current
  // one.
  const getDevice = () => phone.getState().device
  const getInfo = () => getDevice().connectedTo?.deviceInfo
  return { ...phone, central, module, requests, getDevice, getInfo }
}

test('the driver installs the new firmware that the service offers', async () => {
  const { dispatch, module, requests, getDevice, getInfo } = await start([firmware, 'next'])
  // `splice(0)` also empties the list, so the check at the end sees only what was requested since.
  expect(requests.splice(0)).toEqual([
    'POST http://firmware.test/device-api/prod/tm key-1',
    `GET http://firmware.test/device-api/prod/fw?${query} key-1`,
  ])
  // This resolves when the upgrade has begun, not when it is over. The rest needs the clock to
  // move.
  await dispatch(beginFirmwareUpgrade())
  expect(getDevice().fwUpgradeInProgress).toBe(true)
  await advanceTime({ minutes: 2 })

  expect(getDevice()).toMatchObject({ fwUpgradeInProgress: false, fwUpgradeState: 'success' })
  expect(module.firmwareFile?.bytes).toEqual(file)
  expect(module.firmware).toBe('87,1,4')
  // The download below is the only further request, so the app has taken the installed entry off
  // the list itself and kept the other.
  expect(getInfo()?.fwInfo).toEqual(['next'])
  // The download is made without the API key.
  expect(requests).toEqual(['GET http://firmware.test/87.bin null'])
  expect(await files.list(files.temporary)).toEqual([])
})

test('an upgrade succeeds even if the module fails to reconnect at first', async () => {
  const { central, dispatch, store, module, getDevice, getInfo } = await start([firmware, 'next'])
  const results: boolean[] = []
  watchStore(
    store,
    ({ device }) => device.connectingTo !== null,
    ({ slice: isConnecting }) => {
      if (!isConnecting) results.push(getDevice().connectedTo !== null)
      // The fault lasts until an attempt has ended. So the first attempt to reconnect fails and
      // adds `false`, the faults are cleared, and the second one adds `true`.
      if (isConnecting && results.length === 0) central.faults.set(`write ${getPtId(2)}`, 'fails')
      else central.faults.clear()
    },
  )
  await dispatch(beginFirmwareUpgrade())
  await advanceTime({ minutes: 2 })
  expect(results).toEqual([false, true])
  expect(module.firmware).toBe('87,1,4')
  expect(getDevice().fwUpgradeState).toBe('success')
  expect(getInfo()?.fwInfo).toEqual(['next'])
})

test('a failed upgrade shows the reason and can be retried', async () => {
  const { dispatch, module, getDevice } = await start([])
  // Replaces the offer in the device info before each attempt, so the attempts don't depend on
  // what the service returned. Without arguments, the offer is empty.
  const upgrade = async (...fwInfo: unknown[]) => {
    await dispatch(updateDeviceInfo({ fwInfo }))
    await dispatch(beginFirmwareUpgrade())
    await advanceTime({ seconds: 50 })
    expect(getDevice().fwUpgradeInProgress).toBe(false)
    return getDevice().fwUpgradeErrorMessage
  }
  expect(await upgrade()).toBe('No firmware upgrade available.')
  expect(await upgrade({ ...firmware, checksum: 'x' })).toBe(
    'Firmware upgrade error: file checksum mismatch',
  )
  // The checksum is compared before the transfer, so a damaged file never reaches the module.
  expect(module.firmwareFile).toBe(null)
  module.firmwareStatus = '9'
  expect(await upgrade(firmware)).toBe('Firmware upgrade error: Update status: 9 Size Mismatch')
  module.firmwareStatus = '0'
  // A successful retry must also clear the message of the failed attempt before it.
  expect(await upgrade({ ...firmware, type: 2 })).toBe(null)
  expect(module.firmware).toBe('87,1,4')
})

test('a logout during an upgrade unlocks the screen', async () => {
  const { dispatch, getState, getDevice } = await start([firmware])
  await dispatch(beginFirmwareUpgrade())
  // Stops in the middle of the upgrade, while it still blocks the screen.
  await advanceTime({ milliseconds: 900 })
  expect(getState().busy.reasons).toEqual(['UPDATING DEVICE'])
  await runTimersUntil(dispatch(markUserAsLoggedOut()))
  expect(getDevice()).toMatchObject({ fwUpgradeInProgress: false, fwUpgradeErrorMessage: null })
  expect(getState().busy.isBusy).toBe(false)
})

test.each<[string, Options]>([
  ['a PT40', { model: 'PT40' }],
  ['a simulated module', { modelNumber: '4030-sim' }],
])('the firmware service gets no request about %s', async (_, options) => {
  const { requests, getInfo } = await start([firmware], options)
  expect(requests).toEqual([])
  // The check counts as done although no request was made: its time is stored, with an empty
  // offer.
  expect(getInfo()).toMatchObject({ lastUpdateCheck: expect.any(String), fwInfo: [] })
})

test('the app checks for new firmware once a day and on request', async () => {
  // An answer that isn't a list is treated as an empty offer.
  const { dispatch, requests, getInfo } = await start({ message: 'no list' })
  expect(getInfo()?.fwInfo).toEqual([])
  const countChecks = async () => {
    requests.length = 0
    await advanceTime({ seconds: 70 })
    // A check makes two requests, a POST and a GET, as the first test shows.
    return requests.length / 2
  }
  // The clock is a little past 14:00 on January 15. A check at 15:00 on the day before is 23 hours
  // old and not due yet, while one at 13:00 is 25 hours old and due.
  for (const [lastUpdateCheck, count] of [
    ['2024-01-14T15:00:00Z', 0],
    ['2024-01-14T13:00:00Z', 1],
  ] as const) {
    await dispatch(updateDeviceInfo({ lastUpdateCheck }))
    expect(await countChecks()).toBe(count)
  }
  // Three requests in quick succession lead to two checks, so they are merged in part and not
  // queued one by one.
  for (let count = 0; count < 3; count++) dispatch(forceFirmwareCheck())
  expect(await countChecks()).toBe(2)
})
