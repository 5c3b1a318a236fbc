/*
 * Puts a simulated phone through interruptions and checks that the device tasks recover: a lost
 * link, Bluetooth switched off, a full disk, a record that can't be stored. Tests that call
 * `startClock` have to move the time themselves, with `advanceTime` or `runTimersUntil`, while the
 * others run in real time and poll. The results are read from the store or from the phone's
 * database.
 */
import { fcmMessageReceived } from 'app/actions/app'
import { SAVE_RECORD } from 'app/actions/device'
import { markUserAsLoggedOut } from 'app/actions/profile'
import { sleep } from 'app/core/async/sleep'
import { Device, FcmMessage, RawData } from 'app/models/ModelRegistry'
import { getRawDataRecordsSinceId } from 'app/services/localStorage/rawData'
import { getDeviceByRemoteId, saveDevice } from 'app/services/localStorage/vehicles'
import { createBluetoothDevices } from 'simulation/testing/bluetooth'
import { advanceTime, runTimersUntil, startClock } from 'simulation/testing/clock'
import { connectModule } from 'simulation/testing/connectModule'
import { fillDisk, makeRoom } from 'simulation/testing/database'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { createDevices } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { PtRadio } from 'simulation/truck/PtRadio'
import { Truck } from 'simulation/truck/Truck'
import { expect, test } from 'vitest'

test('the phone searches for a lost module until it is back, and a logout disconnects it', async () => {
  startClock('2024-01-15T14:00:00Z')
  const module = new PtModule(new Truck([{ minutes: 60 }], Date.now()))
  const phone = await startPhoneWithDriver({ devices: createDevices(module) })
  const { dispatch, getState } = phone
  const getStatus = () => {
    const { connectedTo, isScanning } = getState().device
    return { isScanning, uid: connectedTo?.uid }
  }
  await connectModule(phone)
  expect(getStatus()).toEqual({ isScanning: false, uid: 'PT30 123456' })
  module.loseLink(20_000)
  // This is halfway through the loss of 20 seconds, so the search must still be going on. The next
  // step ends at 40 seconds, when the module has been reachable for a while.
  await advanceTime({ seconds: 10 })
  expect(getStatus()).toEqual({ isScanning: true, uid: undefined })
  await advanceTime({ seconds: 30 })
  expect(getStatus()).toEqual({ isScanning: false, uid: 'PT30 123456' })
  // Time stands still unless the test moves it, so a plain `await` could wait forever for a timer
  // in the logout.
  await runTimersUntil(dispatch(markUserAsLoggedOut()))
  expect(getStatus()).toEqual({ isScanning: false, uid: undefined })
})

test('the search for a lost module continues when Bluetooth is switched on again', async () => {
  startClock('2024-01-15T14:00:00Z')
  const module = new PtModule(new Truck([{ minutes: 60 }], Date.now()))
  const { central, devices } = createBluetoothDevices(new PtRadio(module))
  const phone = await startPhoneWithDriver({ devices })
  await connectModule(phone)
  module.loseLink(10_000)
  await advanceTime({ seconds: 5 })
  expect(phone.getState().device).toMatchObject({ connectedTo: null, isScanning: true })
  // Bluetooth goes off 5 seconds into a loss of 10 seconds and stays off for 30. The module is
  // therefore back before the phone can search again, and only a search that outlasts the
  // interruption finds it.
  central.setState('PoweredOff')
  await advanceTime({ seconds: 30 })
  central.setState('PoweredOn')
  await advanceTime({ seconds: 30 })
  expect(phone.getState().device.connectedTo).toMatchObject({ uid: 'PT30 123456' })
})

test('records wait until a full phone has room, and a logout stores the waiting ones', async () => {
  startClock('2024-01-15T14:00:00Z')
  const { db, dispatch, getState } = await startPhoneWithDriver()
  const { id: deviceId } = await db.dispatch(saveDevice(new Device()))
  // Includes both ends, so `send(1, 25)` makes 25 records. They share one time and differ in their
  // `seqNo`.
  const send = (from: number, to: number) => {
    const time = Temporal.Now.instant()
    for (let seqNo = from; seqNo <= to; seqNo++)
      dispatch({ type: SAVE_RECORD, record: new RawData({ deviceId, time, seqNo }), isLive: true })
  }
  const getStored = async () =>
    (await db.dispatch(getRawDataRecordsSinceId(deviceId!, 0, 0))).map(({ seqNo }) => seqNo)
  const getToasts = () => getState().notifications.toastNotifications.map(({ type }) => type)

  await fillDisk(db, 'rawData')
  send(1, 25)
  await advanceTime({ seconds: 1 })
  expect(getToasts()).toEqual(['notRecorded'])
  await makeRoom(db)
  // The app has to try again by itself, so the test only lets time pass. The warning must then
  // disappear, and the records must be there in their order, without gaps or duplicates.
  await advanceTime({ seconds: 10 })
  expect(getToasts()).toEqual([])
  expect(await getStored()).toEqual(Array.from({ length: 25 }, (_, index) => index + 1))

  // No time passes before the logout, so the logout has to see to these 15 records. With the 25
  // from before, that makes 40.
  send(26, 40)
  await runTimersUntil(dispatch(markUserAsLoggedOut()))
  expect(await getStored()).toHaveLength(40)
})

test('a record that can never be stored does not hold up the next one', async () => {
  const { db, dispatch } = await startPhoneWithDriver()
  const { id: deviceId } = await db.dispatch(saveDevice(new Device()))
  dispatch({ type: SAVE_RECORD, record: new RawData(), isLive: true })
  // Lets the app start on the bad record alone, before the good one arrives.
  await sleep(50)
  dispatch({ type: SAVE_RECORD, record: new RawData({ deviceId, seqNo: 1 }), isLive: true })
  await expect
    .poll(() => db.dispatch(getRawDataRecordsSinceId(deviceId!, 0, 0)))
    .toMatchObject([{ seqNo: 1 }])
})

test('the backend can request a firmware check for the next connection of a module', async () => {
  const { db, dispatch, getState } = await startPhoneWithDriver()
  const carrierId = getState().carrier!.id!
  // The VIN shows that the request adds to the stored device info and doesn't replace it.
  const deviceInfo = { lastVehicleVin: 'V' }
  await db.dispatch(saveDevice(new Device({ carrierId, remoteId: 'D1', deviceInfo })))
  const data = { type: 'FORCE_FIRMWARE_CHECK', deviceId: 'D1' }
  dispatch(fcmMessageReceived(new FcmMessage({ data })))
  // The message is handled in the background, so poll for its effect. A last check in 1970 is
  // older than any interval, which makes the next one due.
  await expect
    .poll(async () => (await db.dispatch(getDeviceByRemoteId(carrierId, 'D1')))?.deviceInfo)
    .toEqual({ lastVehicleVin: 'V', lastUpdateCheck: '1970-01-01T00:00:00.000Z' })
})
