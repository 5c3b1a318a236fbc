/*
 * Checks what happens to live and stored records between the module, the store and the database:
 * which are saved, which are counted for the engine speed, and when the module is told that it may
 * delete its copy. `startPhoneWithModule` prepares a saved module and vehicle, and the tests then
 * dispatch records directly, as if the module had sent them. A spy on `ackStoredRecord` shows what
 * the module would be allowed to delete.
 */
import { setVehicle } from 'app/actions/vehicle'
import { MAX_DEVICE_CLOCK_DRIFT_MS } from 'app/models/ApplicationError'
import { Device, RawData, Vehicle } from 'app/models/ModelRegistry'
import { RawDataType } from 'app/models/vehicle/RawData'
import { PtAdaptor } from 'app/services/eld/adaptors/pt/PtAdaptor'
import { XirgoServiceA } from 'app/services/eld/adaptors/xirgo/services'
import { XirgoAdaptor } from 'app/services/eld/adaptors/xirgo/XirgoAdaptor'
import { getRawDataByTime } from 'app/services/localStorage/rawData'
import { saveDevice, saveVehicle } from 'app/services/localStorage/vehicles'
import { createBluetoothDevices } from 'simulation/testing/bluetooth'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { expect, test, vi } from 'vitest'
import { END_CONNECT, newStoredRecord, newStreamedRecord, saveRecords } from '.'

const { EngineOn, Partial } = RawDataType
const start = Temporal.Instant.from('2024-01-15T14:00:00Z')

test('only changes and one record a minute are stored while the truck is parked', async () => {
  const { dispatch, getState, vehicle } = await startPhoneWithModule()
  // Sends a live record and tells whether it became the last saved one. Every record must be
  // published, even if it isn't saved.
  const isSaved = async (seconds: number, type: string, speed = 0) => {
    const record = new RawData({ time: start.add({ seconds }), type, speed })
    await dispatch(newStreamedRecord(record))
    const { lastSavedRecord, lastStreamedRecord } = getState().device
    expect(lastStreamedRecord?.time).toBe(record.time)
    // Instants are objects, so `===` is true only for this record's own `time`, not for an equal
    // one.
    return lastSavedRecord?.time === record.time
  }
  expect(await isSaved(0, Partial)).toBe(true)
  // 59 seconds after the saved record is too soon, and exactly 60 is enough.
  expect(await isSaved(59, Partial)).toBe(false)
  expect(await isSaved(60, Partial)).toBe(true)
  expect(await isSaved(61, EngineOn)).toBe(true)
  // The last saved record is now an engine event, not a parked one, so a parked record is news
  // again after one second. The same happens at 64 seconds, after the record with speed 1.
  expect(await isSaved(62, Partial)).toBe(true)
  expect(await isSaved(63, Partial, 1)).toBe(true)
  expect(await isSaved(64, Partial)).toBe(true)
  expect(await isSaved(65, Partial)).toBe(false)
  // While the vehicle is in motion, the interval doesn't apply.
  dispatch(setVehicle(vehicle.clone({ isInMotion: true })))
  expect(await isSaved(66, Partial)).toBe(true)
  // The module's clock was never set.
  expect(await isSaved(-10 * 366 * 86_400, EngineOn)).toBe(false)
})

test('records with and without an engine speed are counted', async () => {
  const { device, dispatch, getState, vehicle } = await startPhoneWithModule()
  // Connects a module of the given product, sets the count so far, sends one record and returns
  // the new count.
  const count = async (productName: string, rpm: number | null, speed: number, rpmq?: number) => {
    dispatch({ type: END_CONNECT, dev: device.clone({ productName }), success: true })
    // The backend has no quirks for this truck.
    dispatch(setVehicle(vehicle.clone({ quirks: rpmq === undefined ? null : { rpmq } })))
    await dispatch(newStreamedRecord(new RawData({ time: start, type: Partial, rpm, speed })))
    return getState().vehicle?.quirks?.rpmq
  }
  // A missing count starts at 0, and 900 rpm raises it to 1. The next lines show the limits: the
  // count stays at 40 and at -20.
  expect(await count('PT30', 900, 0)).toBe(1)
  expect(await count('PT40', 900, 0, 40)).toBe(40)
  expect(await count('PT40', 0, 50, 0)).toBe(-1)
  expect(await count('PT40', null, 50, -20)).toBe(-20)
  // An engine speed of 0 in a standing truck proves nothing, so the count stays at 3.
  expect(await count('PT30', 0, 0, 3)).toBe(3)
  // 30 rpm is too low to count as running, but it's still a reported value, so the count moves
  // neither way. The 0 is stored because there was no count before.
  expect(await count('PT30', 30, 50)).toBe(0)
  // This adaptor doesn't keep records, so nothing is counted.
  expect(await count('XT6300', 900, 50)).toBeUndefined()
})

test('the module may delete a record once it is stored or will never be stored', async () => {
  const { db, device, devices, dispatch } = await startPhoneWithModule()
  const other = await db.dispatch(saveDevice(device.clone({ id: null, serialNumber: '2' })))
  const ack = vi.spyOn(devices, 'ackStoredRecord')
  const receive = async (seqNo: number, time: Temporal.Instant) => {
    const values = { type: EngineOn, receivedAt: start, ackRequired: true, seqGen: 1, seqNo, time }
    await dispatch(newStoredRecord(new RawData(values)))
    // Adds the module's ID, as `newStoredRecord` does, so that the result can be passed to
    // `saveRecords` directly.
    return new RawData({ ...values, deviceId: device.id })
  }
  // This live record shows that the module's clock agrees with the phone's. Without such proof, a
  // record from the future would be postponed and not dropped.
  await dispatch(newStreamedRecord(new RawData({ time: start, receivedAt: start })))
  // A record exactly at the limit is still accepted, so it has to wait for its storage. One
  // millisecond more makes it a record from the future, which is dropped and acknowledged at once.
  const latest = start.add({ milliseconds: MAX_DEVICE_CLOCK_DRIFT_MS })
  const record = await receive(1, latest)
  expect(ack).not.toHaveBeenCalled()
  await receive(2, latest.add({ milliseconds: 1 }))
  await receive(3, Temporal.Instant.from('2016-12-31T23:59:59Z'))
  expect(ack.mock.calls.map(([, , seqNo]) => seqNo)).toEqual([2, 3])

  ack.mockClear()
  // Saving fails before the loop that acknowledges, so the module keeps its copy.
  vi.spyOn(db, 'dispatch').mockRejectedValueOnce(new Error('disk full'))
  await expect(dispatch(saveRecords([record]))).rejects.toThrow('disk full')
  expect(ack).not.toHaveBeenCalled()
  // Both records are stored, but the second belongs to a module that isn't connected.
  // Acknowledging it could delete a different record with the same number.
  await dispatch(saveRecords([record, record.clone({ deviceId: other.id, seqNo: 4 })]))
  expect(ack.mock.calls).toEqual([[expect.objectContaining({ id: device.id }), 1, 1]])
})

test("a record from the future stays on the module until it's clear which clock is wrong", async () => {
  const { db, device, devices, dispatch, getState } = await startPhoneWithModule()
  const ack = vi.spyOn(devices, 'ackStoredRecord')
  const receivedAt = Temporal.Now.instant()
  const values = { receivedAt, time: receivedAt.add({ hours: 1 }), type: EngineOn }
  const stored = new RawData({ ...values, ackRequired: true, seqGen: 1, seqNo: 1 })
  const live = new RawData({ ...values, type: Partial })
  // The phone supplied this record's time, so it says nothing about the module's clock.
  const untimed = live.clone({ time: receivedAt, isTimedByPhone: true })
  // The stored record is offered again after each live one. Two live records that are an hour
  // ahead don't settle the question yet, so it's postponed every time.
  for (const record of [untimed, live, live]) {
    await dispatch(newStreamedRecord(record))
    await dispatch(newStoredRecord(stored))
  }
  expect(getState().device.isSyncPostponed).toBe(true)
  expect(ack).not.toHaveBeenCalled()

  await dispatch(newStreamedRecord(live))
  // The backend confirms that the phone's clock is right.
  await expect.poll(() => getState().device.moduleClock.wrongLagMs).not.toBeNull()
  // The module still has the record, because it was never acknowledged, and can transfer it again.
  // This time it's stored first and then acknowledged.
  await dispatch(newStoredRecord(stored))
  await expect.poll(() => ack.mock.calls.length).toBe(1)
  const records = await db.dispatch(getRawDataByTime(device.id!, start, values.time))
  expect(records.map(({ seqNo }) => seqNo)).toContain(1)
})

/** Starts a phone whose module is still transferring its stored records. */
async function startPhoneWithModule() {
  const { channel, devices } = createBluetoothDevices()
  const adaptors = [
    new PtAdaptor({ name: 'PT30_1', rssi: null }, channel),
    new PtAdaptor({ name: 'PT40_1', rssi: null }, channel),
    new XirgoAdaptor({ name: 'XT63001', rssi: null }, channel, XirgoServiceA),
  ]
  // Finds the adaptor by product name, so a test can switch modules by changing `productName`
  // alone.
  vi.spyOn(devices, 'getAdaptor').mockImplementation(
    ({ productName }) => adaptors.find(adaptor => adaptor.productName === productName) ?? null,
  )
  vi.spyOn(devices, 'getIsSyncing').mockReturnValue(true)
  const phone = await startPhoneWithDriver({ devices })
  const { db, dispatch, getState } = phone
  const carrierId = getState().carrier!.id
  const values = { carrierId, productName: 'PT30', serialNumber: '1' }
  // The module and the vehicle are saved to get IDs. Without them, no record would be storable and
  // no engine speed would be counted.
  const device = await db.dispatch(saveDevice(new Device(values)))
  const vehicle = await db.dispatch(saveVehicle(new Vehicle({ carrierId, vin: 'X', quirks: {} })))
  dispatch(setVehicle(vehicle))
  dispatch({ type: END_CONNECT, dev: device, success: true })
  // Until this is true, a stored record can be postponed for being late, which would disturb the
  // tests.
  await expect.poll(() => getState().device.isTakingRecords).toBe(true)
  return { ...phone, device, vehicle }
}
