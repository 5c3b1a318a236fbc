/*
 * Tests the upload of raw records from a logged-in phone to the simulated backend. The helpers of
 * startPhone store modules and records, run only this upload, and read back the batches, the
 * upload marks and the records that are left. The tests cover batches and deletion, modules that
 * can't be uploaded beside one that can, and how often refused records are retried during a drive.
 */
import { forceSync } from 'app/actions/sync'
import { Device, RawData } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { getAppState } from 'app/services/localStorage/appState'
import { getRawDataRecordsSinceId, saveRawData } from 'app/services/localStorage/rawData'
import { getAllDevicesForCarrier, saveDevice } from 'app/services/localStorage/vehicles'
import { refuse } from 'simulation/testing/faults'
import { startLoggedInPhone } from 'simulation/testing/office'
import { startInTruck } from 'simulation/testing/startInTruck'
import { expect, test } from 'vitest'

/**
 * Days are converted to hours, because an Instant has no calendar and rejects units of days.
 */
const daysAgo = (days: number) => Temporal.Now.instant().subtract({ hours: 24 * days })

/**
 * Starts a phone. Returns functions to store modules and records, and to see what the backend has.
 */
async function startPhone() {
  const phone = await startLoggedInPhone()
  const { db, dispatch, getState, server } = phone
  const carrierId = getState().carrier!.id!
  return {
    ...phone,
    // Stores the module on both sides: on the backend with its serial number as ID, and on the
    // phone with the numeric ID that is returned. Pass another carrier than the default to make it
    // foreign to the phone's carrier.
    async addModule(serialNumber: string, records: number, carrier = '100') {
      const names = { productName: 'PT30', serialNumber }
      server.db.loggers.save({
        id: serialNumber,
        version: 1,
        created_at: '',
        carrier_id: carrier,
        product_name: names.productName,
        serial_number: serialNumber,
        display_name: `PT30 ${serialNumber}`,
      })
      const { id } = await db.dispatch(saveDevice(new Device({ ...names, carrierId })))
      // The phone keeps them for two weeks.
      await addRecords(id!, records, 13)
      return id!
    },
    addRecords,
    upload: () => dispatch(forceSync([SyncResources.UPLOAD_RAW_DATA])),
    // Gives the number of rows in each batch, in the order in which the backend stored them.
    async getBatches(serialNumber: string) {
      const batches = await server.db.readAppended(`rawData-${serialNumber}`)
      return (batches as { rows: unknown[][] }[]).map(({ rows }) => rows.length)
    },
    // The marks map the ID of each device to that of its last uploaded record.
    getMarks: () => db.dispatch(getAppState(`rawDataSync:${carrierId}`)),
    getIds: async (deviceId: number) =>
      (await db.dispatch(getRawDataRecordsSinceId(deviceId, 0, 0))).map(({ id }) => id),
    getDevices: () => db.dispatch(getAllDevicesForCarrier(carrierId)),
  }

  function addRecords(deviceId: number, count: number, days: number) {
    const record = new RawData({ deviceId, time: daysAgo(days) })
    return db.dispatch(saveRawData(Array.from({ length: count }, () => record)))
  }
}

test('records are uploaded in batches, and only old ones that were uploaded are deleted', async () => {
  const { addModule, addRecords, getBatches, getIds, getMarks, upload } = await startPhone()
  const id = await addModule('A', 2500)
  await upload()
  // The 2500 records fill two batches of 1000, and the short third batch ends the upload.
  expect(await getBatches('A')).toEqual([1000, 1000, 500])
  expect(await getMarks()).toEqual({ [id]: 2500 })

  // These are older than the two weeks but not uploaded yet, so they have to be sent before they
  // may be deleted. They get the IDs 2501 to 2503.
  await addRecords(id, 3, 15)
  await upload()
  expect(await getBatches('A')).toEqual([1000, 1000, 500, 3])
  // The newest record stays, because its ID must not be reused.
  expect((await getIds(id)).slice(-2)).toEqual([2500, 2503])
})

test('a module that is refused or foreign keeps its records and does not hold up the others', async () => {
  const phone = await startPhone()
  const { addModule, getBatches, getDevices, getIds, getMarks, lines, server, upload } = phone
  // Record IDs are counted across modules: A gets 1 and 2, B gets 3 and 4, C gets 5 and 6. That's
  // why the mark of C is 6.
  const refused = await addModule('A', 2)
  const foreign = await addModule('B', 2, '101')
  const last = await addModule('C', 2)
  const stopFault = refuse(
    server,
    'save_raw_data',
    'ValidationError',
    ({ input }) => input.logger_id === 'A',
  )
  await upload()
  expect(await getMarks()).toEqual({ [last]: 6 })
  expect(lines.join('\n')).toMatch(/WARN .* failed to upload the raw data of device=1/)
  // B has no remote ID, so its upload ends before any record is read or deleted.
  expect((await getDevices()).map(({ remoteId }) => remoteId)).toEqual(['A', null, 'C'])

  stopFault()
  // The refusal left no mark for A, so its upload starts again from the first record.
  await upload()
  expect(await getMarks()).toEqual({ [refused]: 2, [last]: 6 })
  expect(await getBatches('B')).toEqual([])
  expect(await getIds(foreign)).toEqual([3, 4])
})

test('refused records are not sent all the time while the truck drives', async () => {
  const { backend, advanceTimeTo } = await startInTruck('08:00', [{ minutes: 60, speed: 88 }])
  let count = 0
  // Counts each request that it is asked about and is true for all of them, so count is the number
  // of refused uploads.
  const isMeant = () => ++count > 0
  refuse(await backend.DEBUGGetServer(), 'save_raw_data', 'ValidationError', isMeant)
  await advanceTimeTo('08:30')
  // The lower limit shows that the upload is retried, and the upper one that it backs off although
  // the drive keeps adding records.
  expect(count).toBeGreaterThan(3)
  expect(count).toBeLessThan(12)
})
