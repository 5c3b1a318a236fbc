/*
 * Checks the storage of module records on a test database: finding them by time and ID, deleting
 * old ones, and lowering the marks that refer to their IDs. The tests that need a database start
 * from `openWithRecords`, whose five records get the IDs 1 to 5, so the expectations are plain
 * lists of IDs.
 */
import { Device } from 'app/models/vehicle/Device'
import { RawData, RawDataType } from 'app/models/vehicle/RawData'
import { findIds, openTestDatabase, saveAll } from 'simulation/testing/database'
import { expect, test } from 'vitest'
import { getAppState, setAppState } from './appState'
import * as rawData from './rawData'
import { lowerRawDataMarks } from './rawDataMarks'
import { saveDevice } from './vehicles'

const minute = (minutes: number) => Temporal.Instant.fromEpochMilliseconds(minutes * 60_000)

async function openWithRecords() {
  const db = await openTestDatabase()
  await saveAll(db, [saveDevice(new Device()), saveDevice(new Device())])
  // Record n is at minute n - 1. Record 3 is the only one of type EngineOn, and record 5 belongs
  // to the second device, because `values` is spread last.
  const records = [{}, {}, { type: RawDataType.EngineOn }, {}, { deviceId: 2 }].map(
    (values, index) => new RawData({ deviceId: 1, time: minute(index), ...values }),
  )
  expect(await db.dispatch(rawData.saveRawData(records))).toBe(5)
  return db
}

test('module records are found by time and by ID', async () => {
  const db = await openWithRecords()
  // Both time limits are inclusive, so minutes 1 to 3 give the records 2, 3 and 4. The ID limit is
  // exclusive.
  const cases = [
    [rawData.getRawDataByTime(1, minute(1), minute(3)), [2, 3, 4]],
    [rawData.getRawDataByTime(1, minute(1), minute(9), null, true), [4, 3, 2]],
    [rawData.getRawDataByTime(1, minute(0), minute(9), RawDataType.EngineOn), [3]],
    [rawData.getRawDataRecordsSinceId(1, 1, 2), [2, 3]],
  ] as const
  for (const [operation, ids] of cases) expect(await findIds(db, operation)).toEqual(ids)
})

test('a trouble code of four bytes is stored unchanged', async () => {
  const db = await openWithRecords()
  // The highest bit is set, so a conversion to a signed 32-bit integer would make the number
  // negative.
  const dtc = [0x9d0c0f05]
  await db.dispatch(rawData.saveRawData([new RawData({ deviceId: 1, dtc })]))
  expect(await db.dispatch(rawData.getRawDataRecordsSinceId(1, 5, 1))).toMatchObject([{ dtc }])
})

test('only records older than both limits are deleted', async () => {
  const db = await openWithRecords()
  const remove = (id: number | null, minutes: number, limit: number) =>
    db.dispatch(rawData.deleteRawDataBefore(1, id, minute(minutes), limit))
  // Without an ID, the comparison `+id < NULL` is never true, so nothing is deleted.
  expect(await remove(null, 9, 9)).toBe(0)
  // Records 1 and 2 are before minute 2. The limit leaves one of them for the next call, and
  // record 3, exactly at minute 2, stays.
  expect(await remove(4, 2, 1)).toBe(1)
  expect(await remove(4, 2, 9)).toBe(1)
  expect(await findIds(db, rawData.getRawDataRecordsSinceId(1, 0, 9))).toEqual([3, 4])
})

test('a record without a module is rejected', () => {
  const records = [new RawData({ deviceId: 1 }), new RawData()]
  // The check runs when the operation is created, so no database is needed.
  expect(() => rawData.saveRawData(records)).toThrow('rawData.deviceId is required')
})

test('marks after the last remaining record are lowered to it, and others are kept', async () => {
  const db = await openWithRecords()
  // The last ID is 5, so 9 and 7 become 5. The build number 9 stays, because `lastRun` is not a
  // mark.
  await saveAll(db, [
    setAppState('rawDataSync:1', { 1: 9, 2: 3 }),
    setAppState('unfinishedHandOver:1', 7),
    setAppState('unfinishedHandOver:2', 0),
    setAppState('lastRun', { bundleId: 'a', buildNumber: 9, schemaVersion: 62 }),
    lowerRawDataMarks,
  ])
  const keys = ['rawDataSync:1', 'unfinishedHandOver:1', 'unfinishedHandOver:2', 'lastRun'] as const
  expect(await Promise.all(keys.map(key => db.dispatch(getAppState(key))))).toEqual([
    { 1: 5, 2: 3 },
    5,
    0,
    { bundleId: 'a', buildNumber: 9, schemaVersion: 62 },
  ])
})
