/*
 * Tests how the phone connects to ELD modules, loses them, reconnects and gives them up, using a
 * simulated truck and a controlled clock. Most tests connect a module, cut its link with
 * `loseLink` and advance the time until the phone has had a chance to reconnect by itself. They
 * then check the `device` and `vehicle` state in the store. Work that waits for timers is awaited
 * through `runTimersUntil`, and delays or faults are set beforehand to hold an attempt at a
 * certain step.
 */
import { connectEldDevice } from 'app/actions/connectEld'
import { forceSync } from 'app/actions/sync'
import { setVehicle } from 'app/actions/vehicle'
import { SyncResources } from 'app/models/syncResources'
import { getDeviceByUID } from 'app/services/localStorage/vehicles'
import { createBluetoothDevices } from 'simulation/testing/bluetooth'
import { advanceTime, runTimersUntil, startClock } from 'simulation/testing/clock'
import { connectModule } from 'simulation/testing/connectModule'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { createDevices, findModule } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { Truck } from 'simulation/truck/Truck'
import { XtModule } from 'simulation/truck/XtModule'
import { expect, test } from 'vitest'
import { changeDevice, connect, finishManagementMode, startManagementMode } from '.'

const VIN = '1M8GDM9AXKP042788'
const OTHER_VIN = '1HGCM82633A004352'

test('a new module that the driver connects is saved for automatic connections', async () => {
  const phone = await startPhoneNear({})
  await connectModule(phone)
  await advanceTime({ seconds: 3 })

  const { device, user, vehicle } = phone.getState()
  // `findExpectedVin` compares `lastVehicleVin` with what the module reports at the next automatic
  // connection. If it were empty, the phone wouldn't accept the truck.
  expect(device.connectedTo).toMatchObject({
    id: expect.any(Number),
    remoteId: expect.any(String),
    deviceInfo: { lastVehicleVin: VIN, lastVehicleCmv: 'T-1' },
  })
  expect(device.lastSavedRecord).toMatchObject({ speed: 88, vehicleId: vehicle?.id })
  expect(device).toMatchObject({ isStreaming: true, autoConnect: true })
  expect(user?.savedDevices).toMatchObject([{ uid: 'PT30 123456' }])
})

test('recording continues after an error with a record', async () => {
  const phone = await startPhoneNear({})
  const { dispatch, getState, lines } = phone
  await connectModule(phone)
  const { vehicle } = getState()
  // Makes the handling of the next streamed records fail, which the expected log line confirms.
  dispatch(setVehicle(vehicle!.clone({ carrierId: null })))
  await advanceTime({ seconds: 3 })
  expect(lines.join()).toContain('failed to handle newStreamedRecord')
  const { lastSavedRecord, lastStreamedRecord } = getState().device
  // Equal times mean that the newest streamed record was saved as well, so the error hasn't
  // stopped the recording.
  expect(lastSavedRecord).toMatchObject({ speed: 88, time: lastStreamedRecord?.time })
  expect(getState().app.fatalError).toBeNull()
})

// `vin` is what the current vehicle should have afterward, or null if the phone must give up the
// module. A leading "-" marks a VIN that the driver typed. With "" and then "", the typed VIN
// stays valid and keeps its mark. With "" and then the same VIN, the module confirms it and the
// mark goes. With a reported VIN and then "", the phone gives up, because the engine is running
// and the module should know its VIN.
test.each([
  { reported: VIN, later: VIN, vin: VIN },
  { reported: '', later: '', vin: `-${VIN}` },
  { reported: '', later: VIN, vin: VIN },
  { reported: VIN, later: OTHER_VIN, vin: null },
  { reported: '', later: OTHER_VIN, vin: null },
  { reported: VIN, later: '', vin: null },
])('a module with VIN "$reported" reconnects with "$later" only in the same truck', async row => {
  const phone = await startPhoneNear({ vin: row.reported })
  const { db, dispatch, getState, module } = phone
  await connectModule(phone, row.reported ? undefined : VIN)
  await advanceTime({ seconds: 20 })
  // Only this test sets the value, so finding it later shows that reconnecting has kept the
  // vehicle's entry in the log.
  dispatch(setVehicle(getState().vehicle!.clone({ instanceId: 'kept' })))

  module.loseLink(10_000)
  await advanceTime({ seconds: 5 })
  expect(getState().device).toMatchObject({ connectedTo: null, isStreaming: false })
  // Changes while the link is down, so `findExpectedVin` judges the new value during the
  // reconnection. The link returns after 10 seconds, and the checks below run after 20.
  module.vin = row.later
  await advanceTime({ seconds: 15 })

  const { device, notifications, user, vehicle } = getState()
  const toasts = notifications.toastNotifications.map(({ text }) => text)
  if (row.vin) {
    expect(toasts).toEqual([])
    expect(device).toMatchObject({ connectedTo: { uid: 'PT30 123456' }, isStreaming: true })
    expect(vehicle).toMatchObject({ vin: row.vin, instanceId: 'kept' })
    return
  }
  // The driver has to say which truck it is.
  expect(toasts).toEqual([expect.stringContaining('PT30 123456 no longer connects automatically.')])
  expect(device).toMatchObject({ connectedTo: null, connectingTo: null, autoConnect: false })
  expect(user?.savedDevices).toEqual([])
  const uid = { productName: 'PT30', serialNumber: '123456' }
  // The module is no longer connected in the store, so the database has to show that
  // `loadItsVehicle` has cleared the truck. Otherwise, the old truck would still count as the
  // expected one.
  const stored = await db.dispatch(getDeviceByUID(getState().carrier!.id, uid))
  expect(stored?.deviceInfo).toMatchObject({ lastVehicleVin: '', lastVehicleCmv: '' })
})

// Here the VIN arrives while the module is already connected, so `checkVin` decides first. A
// different VIN is tolerated in the third row, because the driver typed the expected one and may
// have made a mistake. In the last row, `checkVin` disconnects the module, and the next attempt
// finds the mismatch and gives up.
test.each([
  { reported: VIN, later: VIN, isKept: true },
  { reported: '', later: '', isKept: true },
  { reported: '', later: OTHER_VIN, isKept: true },
  { reported: VIN, later: OTHER_VIN, isKept: false },
])('a module is checked when it reports the VIN "$later" after the engine starts', async row => {
  const phone = await startPhoneNear({ vin: row.reported })
  const { getState, module } = phone
  await connectModule(phone, row.reported ? undefined : VIN)
  module.loseLink(5000)
  module.vin = ''
  // For the first 2 minutes the engine is off, so an empty VIN counts as asleep and the phone
  // reconnects on the strength of the last known VIN.
  const legs = [{ minutes: 2, isEngineRunning: false }, { minutes: 9 }]
  module.enter(new Truck(legs, Date.now(), { odometer: 0, engineHours: 0 }))
  await advanceTime({ minutes: 1 })
  expect(getState().device).toMatchObject({ isStreaming: true, autoConnect: true })
  expect(getState().vehicle).toMatchObject({ vin: row.reported || `-${VIN}` })

  // This is minute 1, before the engine starts. The next 3 minutes lead to minute 4, well after
  // the start at minute 2.
  module.vin = row.later
  await advanceTime({ minutes: 3 })
  const { autoConnect, isStreaming } = getState().device
  expect({ autoConnect, isStreaming }).toEqual({ autoConnect: row.isKept, isStreaming: row.isKept })
})

test("a module that can't report its VIN after a lost connection is tried again", async () => {
  startClock('2024-01-15T14:00:00Z')
  const module = new XtModule(new Truck([{ minutes: 60, speed: 88 }], Date.now()))
  const { central, devices } = createBluetoothDevices(module)
  const phone = await startPhoneWithDriver({ devices })
  await connectModule(phone)
  // A failed read says nothing about the truck. The phone may only close the link and must keep
  // the module saved, or it wouldn't try again once the fault is cleared.
  central.faults.set(`read ${module.getId('vin')}`, 'fails')
  module.loseLink(5000)
  await advanceTime({ seconds: 20 })
  expect(phone.getState().device.isStreaming).toBe(false)
  central.faults.clear()
  await advanceTime({ seconds: 20 })
  expect(phone.getState().device).toMatchObject({
    connectedTo: { vin: VIN },
    isStreaming: true,
  })
})

test('a truck without a number in the office keeps the number that its driver entered', async () => {
  const phone = await startPhoneNear({})
  const { backend, dispatch, getState, module } = phone
  const { vehicles } = (await backend.DEBUGGetServer()).db
  // Without a number from the backend, the reconnection has to restore "T-1" from the module's
  // `lastVehicleCmv`.
  const vehicle = { ...vehicles.all()[0], vin: VIN, power_unit_number: null }
  vehicles.save(vehicle)
  await connectModule(phone)
  module.loseLink(5 * 60_000)
  await advanceTime({ minutes: 6 })
  expect(getState().device.isStreaming).toBe(true)
  // The new version still has no number. Expecting version 9 below proves that the download
  // arrived and yet didn't erase "T-1".
  vehicles.save({ ...vehicle, version: 9 })
  await runTimersUntil(dispatch(forceSync([SyncResources.DOWNLOAD_VEHICLES])))
  expect(getState().vehicle).toMatchObject({ cmvPowerUnitNumber: 'T-1', version: 9 })
})

test("a saved module records even if the backend can't be reached", async () => {
  const phone = await startPhoneNear({})
  const { backend, dispatch, getState, module } = phone
  await connectModule(phone)
  // Makes the module look as if the backend had never registered it, so reconnecting can't rely on
  // an earlier registration.
  await runTimersUntil(
    dispatch(changeDevice(getState().device.connectedTo!, () => ({ remoteId: null }))),
  )
  backend.simulateConnectionFailed = true
  module.loseLink(5 * 60_000)
  await advanceTime({ minutes: 6 })
  // `connect` calls `syncComplete` only after waiting for `activateForVehicle`. If the failed
  // registration threw an error there, that call would be skipped.
  expect(getState().device).toMatchObject({ connectedTo: { remoteId: null }, isStreaming: true })
  // The app records nothing else until the module has transferred its stored records.
  expect(getState().device.isSyncing).toBe(false)
})

test('a module that is lost while its vehicle is looked up stays disconnected', async () => {
  const { module, backend, devices, dispatch, getState } = await startPhoneNear({})
  dispatch(startManagementMode())
  const found = await runTimersUntil(findModule(devices))
  // Holds the vehicle lookup for 10 seconds. After 5, the link is open and the lookup is still
  // pending, which is when the module is lost.
  backend.delays.short = 10_000
  const isConnected = dispatch(connect(found, true))
  await advanceTime({ seconds: 5 })
  expect(getState().device.connectingTo).toMatchObject({ vin: VIN })
  module.loseLink(60_000)
  await runTimersUntil(isConnected)
  expect(getState().device).toMatchObject({ connectedTo: null, connectingTo: null })
  // `loadVehicle` receives `isWanted` so that a late answer from the backend doesn't set a vehicle
  // for a module that is gone.
  expect(getState().vehicle).toBeNull()
})

test('only the last of several modules that the driver picks stays connected', async () => {
  const serialNumbers = ['1', '2', '3']
  const phone = await startPhoneNear(...serialNumbers.map(serialNumber => ({ serialNumber })))
  const { devices, dispatch, getState, modules } = phone
  // Tracks the links from the modules' side, because the store holds one module at a time and
  // couldn't reveal a link that was left open.
  const connected = new Set<string>()
  for (const module of modules)
    module.addListener('connection', isConnected => {
      if (isConnected) connected.add(module.serialNumber)
      else connected.delete(module.serialNumber)
    })
  dispatch(startManagementMode())
  devices.beginEnumeration()
  await advanceTime({ seconds: 3 })
  const { foundDevices } = getState().device
  // The attempts overlap on purpose. While the second and third wait for the first to be
  // disconnected, the second may begin, so the third has to check again and disconnect that one
  // too. This is why `connect` uses a loop instead of a single check.
  await runTimersUntil(Promise.all(foundDevices.map(found => dispatch(connect(found, true)))))
  expect(getState().device).toMatchObject({
    connectedTo: { serialNumber: '3' },
    connectingTo: null,
  })
  expect([...connected]).toEqual(['3'])
})

test('leaving the screen cancels a connection that is in progress', async () => {
  const { backend, devices, dispatch, getState } = await startPhoneNear({})
  dispatch(startManagementMode())
  const found = await runTimersUntil(findModule(devices))
  backend.delays.short = 10_000
  const isConnected = dispatch(connectEldDevice(found))
  await advanceTime({ seconds: 5 })
  expect(getState().device.connectingTo).not.toBeNull()
  await runTimersUntil(dispatch(finishManagementMode()))
  // Also shows that a canceled attempt ends without an error, since a rejection would fail the
  // test here.
  await runTimersUntil(isConnected)
  expect(getState().device).toMatchObject({
    connectedTo: null,
    connectingTo: null,
    autoConnectFlags: {},
    autoConnectDevices: [],
  })
})

/** Starts a phone near modules in a moving truck. */
async function startPhoneNear(...options: { vin?: string; serialNumber?: string }[]) {
  // The clock has to be set first, because the truck takes its starting time from `Date.now()`.
  startClock('2024-01-15T14:00:00Z')
  const truck = new Truck([{ minutes: 60, speed: 88 }], Date.now())
  const modules = options.map(option => new PtModule(truck, option))
  const phone = await startPhoneWithDriver({ devices: createDevices(...modules) })
  // `module` is a shortcut for tests with a single module.
  return { ...phone, modules, module: modules[0] }
}
