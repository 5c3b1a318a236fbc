/*
 * Tests finding, connecting to and losing modules over a simulated Bluetooth radio, from the scan
 * to the records. Faults set on the simulated phone make a chosen operation fail, hang, slow down
 * or cut the link. After a failure, the tests mostly check what is left behind: no open
 * connection, no running timer, and a module that can be found again. Time moves only when a test
 * advances it or runs the timers until a promise settles.
 */
import { listen } from 'app/core/Emitter'
import type { Device } from 'app/models/ModelRegistry'
import { connectOverBluetooth, createBluetoothDevices } from 'simulation/testing/bluetooth'
import { advanceTime, runTimersUntil, startClock } from 'simulation/testing/clock'
import { findModule } from 'simulation/testing/truck'
import type { Central, Fault, Radio } from 'simulation/truck/Central'
import { PtModule } from 'simulation/truck/PtModule'
import { getPtId, PtRadio } from 'simulation/truck/PtRadio'
import { Truck } from 'simulation/truck/Truck'
import { XtModule } from 'simulation/truck/XtModule'
import { beforeEach, expect, test, vi } from 'vitest'
import type { PtAdaptor } from '../adaptors/pt/PtAdaptor'

/**
 * The truck stands for 2 minutes, drives for 10 and stands for 2 again.
 */
const legs = [{ minutes: 2 }, { minutes: 10, speed: 88 }, { minutes: 2 }]
const createPt = (model?: 'PT30' | 'PT40') => new PtModule(new Truck(legs, Date.now()), { model })
/**
 * These two radios are shared, and are created before the clock is set. Tests that depend on the
 * time of the drive, or that make a module lose its link or fall silent, create their own, so that
 * nothing carries over.
 */
const pt = new PtRadio(createPt())
const xt = new XtModule(new Truck(legs, Date.now()))

beforeEach(() => startClock('2024-01-15T14:00:00Z'))

test.each(['PT30', 'PT40'] as const)(
  'a %s sends the records of a drive in packets',
  async model => {
    const { records, device } = await connectOverBluetooth(new PtRadio(createPt(model)))
    await advanceTime({ minutes: 14 })
    expect(device).toMatchObject({
      uid: `${model} 123456`,
      vin: '1M8GDM9AXKP042788',
      firmwareVersion: '86,1,4 / 3,2',
    })
    const events = records.filter(({ type }) => type !== 'partial')
    // The events fall on the borders between the legs, 2 and 12 minutes after the start.
    expect(events.map(({ type, time }) => `${type} ${time}`)).toEqual([
      'motionstart 2024-01-15T14:02:00Z',
      'motionstop 2024-01-15T14:12:00Z',
    ])
    // The drive lasts 840 seconds, so this means about one record per second.
    expect(records.length).toBeGreaterThan(800)
  },
)

test('a scan that was requested starts when Bluetooth is switched on', async () => {
  const { central, devices } = createBluetoothDevices(xt)
  central.setState('PoweredOff')
  const finding = findModule(devices)
  let isFound = false
  // A promise can't be asked whether it has settled, so a flag records it.
  void finding.then(() => {
    isFound = true
  })
  await advanceTime({ seconds: 5 })
  expect(isFound).toBe(false)
  central.setState('PoweredOn')
  expect(await runTimersUntil(finding)).toMatchObject({ uid: 'XT6300 123456' })
})

test('a scan still finds a module that was out of reach for 45 minutes', async () => {
  const module = new XtModule(new Truck(legs, Date.now()))
  const { devices } = createBluetoothDevices(module)
  module.loseLink(45 * 60_000)
  const finding = findModule(devices)
  // One minute more than the module is away, so the scan has to have lasted through the whole
  // absence.
  await advanceTime({ minutes: 46 })
  expect(await runTimersUntil(finding)).toMatchObject({ uid: 'XT6300 123456' })
})

test('a scan that fails is retried until the search ends', async () => {
  const { central, devices } = createBluetoothDevices(xt)
  central.faults.set('scan', 'fails')
  const finding = findModule(devices)
  // Long enough for the scan to fail before the fault is removed.
  await advanceTime({ seconds: 5 })
  central.faults.clear()
  expect(await runTimersUntil(finding)).toMatchObject({ uid: 'XT6300 123456' })

  central.faults.set('scan', 'fails')
  // Starts a new search that meets the fault from its beginning. Ending it must also cancel a
  // retry that is still waiting.
  devices.endEnumeration()
  devices.beginEnumeration()
  await advanceTime({ seconds: 5 })
  devices.endEnumeration()
  expect(vi.getTimerCount()).toBe(0)
})

test('a module that does not report its serial number is asked again later', async () => {
  const { central, devices } = createBluetoothDevices(pt)
  // The app has to connect to this module briefly to learn its serial number, so this fault makes
  // the request fail.
  central.faults.set('connect', 'fails')
  const finding = findModule(devices)
  await advanceTime({ seconds: 2 })
  central.faults.clear()
  const start = Date.now()
  expect(await runTimersUntil(finding)).toMatchObject({ uid: 'PT30 123456' })
  // The next request comes after a pause, not as soon as the module is seen again, but the driver
  // shouldn't wait much longer than that either.
  expect(Date.now() - start).toBeGreaterThan(15_000)
  expect(Date.now() - start).toBeLessThan(21_000)
  // The connection that was made for the serial number has been closed again.
  expect(central.connected).toEqual([])
})

// The faults hit different stages of a connect. A driver ID that can't be written is only logged
// by the adaptor, so in that case it is the cut link that has to make the connect fail. A driver
// ID that can't be read is enough by itself.
test.each<[string, Radio, string, Fault]>([
  ['refuses the connection', pt, 'connect', 'fails'],
  ['never answers the phone', pt, 'connect', 'hangs'],
  ['rejects commands', pt, `write ${getPtId(2)}`, 'fails'],
  ['drives off during the connect', pt, `write ${getPtId(2)}`, 'cuts'],
  ['drives off at the end of the connect', xt, `write ${xt.getId('driverId')}`, 'cuts'],
  ['lacks a required value', xt, `read ${xt.getId('driverId')}`, 'fails'],
])('a module that %s can be found and connected again', async (_, radio, operation, fault) => {
  const { central, devices } = createBluetoothDevices(radio)
  // The module is found before the fault is set, because finding it can need a connection too.
  const found = await runTimersUntil(findModule(devices))
  central.faults.set(operation, fault)
  await expect(runTimersUntil(devices.connect(found))).rejects.toThrow()
  expect(central.connected).toEqual([])
  devices.endEnumeration()
  // Gives whatever the failed connect left behind time to end, so that a timer that remains is a
  // real leak.
  await advanceTime({ seconds: 20 })
  expect(vi.getTimerCount()).toBe(0)

  central.faults.clear()
  const again = await runTimersUntil(findModule(devices))
  await runTimersUntil(devices.connect(again))
  expect(central.connected).toEqual([radio.name])
})

test('a scan keeps the connected module connected, and updates its signal strength', async () => {
  const { central, devices, records } = await connectOverBluetooth(pt)
  const signals: unknown[] = []
  listen(devices, 'adaptorPropertyChanged', ({ change }) => {
    if (change.name === 'rssi') signals.push(change.value)
  })
  devices.beginEnumeration()
  await advanceTime({ seconds: 10 })
  // This value must not be passed on as a signal strength: the list below has only the -75 that
  // follows.
  central.rssi = 127
  await advanceTime({ seconds: 10 })
  central.rssi = -75
  await advanceTime({ seconds: 10 })
  // The stream goes on at about one record per second during the 30 seconds of scanning.
  expect(records.length).toBeGreaterThan(28)
  expect(signals).toEqual([-75])
})

test('connecting to a module waits until the request for its serial number has ended', async () => {
  const { central, devices, device } = await connectOverBluetooth(pt)
  await devices.disconnect(device)
  devices.beginEnumeration()
  // The scan has started to ask the module for its serial number by now, so the connect comes in
  // the middle of that request.
  await advanceTime({ milliseconds: 500 })
  await runTimersUntil(devices.connect(device))
  // If the request ended only after the connect, it would close the connection that the driver is
  // using. The wait would show that.
  await advanceTime({ seconds: 10 })
  expect(central.connected).toEqual([pt.name])
})

// The delays stop the first connect at different stages.
test.each([100, 400, 1000])(
  'the driver can pick another module %d ms after the first',
  async milliseconds => {
    const { central, devices } = createBluetoothDevices(pt, xt)
    // The module answers a command too late, so it is still being configured.
    central.faults.set(`write ${getPtId(2)}`, 'slow')
    const found = new Map<string, Device>()
    listen(devices, 'foundDevice', device => found.set(device.productName!, device))
    devices.beginEnumeration()
    await advanceTime({ seconds: 10 })
    // The handler is attached at once, since the connect can fail while time advances, and nothing
    // else would handle the rejection.
    const first = devices.connect(found.get('PT30')!).catch(() => 'failed')
    await advanceTime({ milliseconds })
    await devices.disconnect(found.get('PT30')!)
    const other = await runTimersUntil(devices.connect(found.get('XT6300')!))
    // The first connect has to end with an error. It must neither hang nor succeed after the
    // driver has left the module.
    expect(await runTimersUntil(first)).toBe('failed')
    await advanceTime({ seconds: 10 })
    expect(central.connected).toEqual([xt.name])
    expect(other).toMatchObject({ uid: 'XT6300 123456', firmwareVersion: 'not available' })
  },
)

// Three ways to lose a module: the phone's radio goes off, the link breaks, or the link stays up
// without any data.
test.each<[string, (central: Central, module: PtModule) => void]>([
  ['the driver switches Bluetooth off', central => central.setState('PoweredOff')],
  ['the module is out of reach', (_, module) => module.loseLink(10_000)],
  ['the module falls silent', (_, module) => module.fallSilent(60_000)],
])('%s, and the module is reported lost once', async (_, lose) => {
  const module = createPt()
  const { central, devices, device } = await connectOverBluetooth(new PtRadio(module))
  const lost: string[] = []
  listen(devices, 'disconnected', ({ uid }) => lost.push(uid))
  lose(central, module)
  // Covers the time that it takes to notice a silent module. The link is back after 10 seconds, so
  // a second report would also show up.
  await advanceTime({ minutes: 2 })
  expect(lost).toEqual([device.uid])
  expect(central.connected).toEqual([])
})

test('a stream that starts during a disconnect does not hold back records on the next connection', async () => {
  const module = createPt()
  const { devices, device } = await connectOverBluetooth(new PtRadio(module))
  const leaving = devices.disconnect(device)
  // The stream starts while the disconnect is still under way, so it must not count for the next
  // connection.
  devices.beginStream(device)
  await runTimersUntil(leaving)
  // The module records on its own meanwhile, which gives the next connection stored records to
  // deliver.
  await advanceTime({ minutes: 3 })

  const stored: unknown[] = []
  listen(devices, 'newStoredRecord', ({ type }) => stored.push(type))
  await runTimersUntil(devices.connect(await runTimersUntil(findModule(devices))))
  devices.beginStream(device)
  // Asks for the stored records. They would not arrive if the earlier stream were still taken into
  // account.
  devices.beginSync(device)
  await advanceTime({ seconds: 10 })
  expect(stored.length).toBeGreaterThan(0)
})

test('a phone that sleeps while it is connecting has to find the module again', async () => {
  const { central, devices } = createBluetoothDevices(pt)
  const found = await runTimersUntil(findModule(devices))
  const connecting = devices.connect(found)
  await advanceTime({ milliseconds: 100 })
  // Makes sure that the phone is still waiting for the module when it goes to sleep.
  expect(central.awaited).toEqual([pt.name])
  // Moves the clock by an hour without running any timers, which is what sleep looks like to the
  // app.
  vi.setSystemTime(Date.now() + 3_600_000)
  await expect(runTimersUntil(connecting)).rejects.toThrow('the phone slept')
  expect(central.connected).toEqual([])
})

test('a lost module that connects again but says nothing does not count as back', async () => {
  const module = createPt()
  const { central, devices, device } = await connectOverBluetooth(new PtRadio(module))
  // The link returns after 20 seconds, but the module stays silent for an hour.
  module.loseLink(20_000)
  module.fallSilent(60 * 60_000)
  await advanceTime({ seconds: 5 })
  const found = await runTimersUntil(devices.reconnect(device))
  // Reconnecting succeeds with the link alone. Only the connect that follows expects an answer,
  // and it has to close the link when none comes.
  expect(central.connected).toEqual([pt.name])
  await expect(runTimersUntil(devices.connect(found))).rejects.toThrow('the module does not answer')
  expect(central.connected).toEqual([])
})

test('a module that the app disconnects from is not reported lost', async () => {
  const { central, devices, device } = await connectOverBluetooth(pt)
  const lost: unknown[] = []
  listen(devices, 'disconnected', () => lost.push(1))
  const leaving = devices.disconnect(device)
  // The link breaks while the app is already leaving, which must not be taken for a loss.
  central.setState('PoweredOff')
  await runTimersUntil(leaving)
  expect(lost).toEqual([])
})

test('a firmware file is written to its own characteristic', async () => {
  const module = createPt()
  const { devices, device } = await connectOverBluetooth(new PtRadio(module))
  const adaptor = devices.getAdaptor(device) as PtAdaptor
  // The bytes run from 0 to 247 in steps of 13 and all differ, so a lost or swapped byte would be
  // noticed.
  const bytes = Uint8Array.from({ length: 20 }, (_, index) => index * 13)
  await adaptor.sendCommand(`RFS&I=1&Z=${bytes.length}`)
  // The first byte gives the number of data bytes that follow, here 19 of the 20.
  await adaptor.sendFileData(Uint8Array.of(19, ...bytes.slice(0, 19)))
  // The last data byte goes alone. The 1 in the sum is its count, and the other two numbers set
  // higher bits.
  await adaptor.sendFileData(Uint8Array.of(128 + 32 + 1, bytes[19]))
  expect(module.firmwareFile?.bytes).toEqual(bytes)
})
