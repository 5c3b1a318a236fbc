/*
 * Times the start of a trip on a simulated phone that still has data to exchange over a slow line.
 * Every case runs twice, each time with a new server and a new app: once the trip is started right
 * away, once while a request with the case's `field` is being sent. In `timeStart` the order of
 * calls decides what is slow, because the phone is filled before the line gets the speed of the
 * case. The helpers at the end are store actions that fill the phone, the server or both.
 */
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { completeTask, endTrip, startTrip } from 'app/actions/tripWorkflow'
import { Config } from 'app/core/Config'
import { createResponse } from 'app/models/forms/ActiveForm'
import { PickedPhoto } from 'app/models/forms/PickedPhoto'
import { Device, RawData, Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { files } from 'app/platform/files'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import { saveRawData } from 'app/services/localStorage/rawData'
import { saveDevice, saveVehicle } from 'app/services/localStorage/vehicles'
import type { AsyncAction } from 'app/types'
import { BackendServer } from 'simulation/backend/BackendServer'
import { demoDriver } from 'simulation/backend/seed'
import { createDataFolder, startApplication } from 'simulation/testing/application'
import { fileReceipt } from 'simulation/testing/papers'
import { time } from './measure'
import { SlowLine } from './SlowLine'

/** Prepares the phone, usually before the login ends. */
type Prepare = (server: BackendServer) => AsyncAction

interface Case {
  name: string
  bytesPerSecond: number
  prepare?: Prepare
  /** What the driver does after the login, before the connection gets slow. */
  work?: Prepare
  /** A field in the request that is being sent when the driver starts the trip. */
  field: string
}

/**
 * In bytes per second: at this rate 2,000,000 bytes take 40 s.
 */
const weak = 50_000

const cases: Case[] = [
  ...[2, 10].map(
    (hours): Case => ({
      name: `${hours} hours without a network`,
      bytesPerSecond: weak,
      // One record per second makes 7,200 records for 2 hours and 36,000 for 10.
      prepare: server => addRecords(server, hours * 3600),
      field: 'save_raw_data',
    }),
  ),
  {
    name: 'a photo of 2 MB',
    bytesPerSecond: weak,
    prepare: () => fileReceipt('x'.repeat(2_000_000)),
    field: 'create_document',
  },
  {
    name: 'a log-in that knows 200 trucks',
    bytesPerSecond: 1_000_000,
    prepare: server => addTrucks(server, 200),
    field: '$vehicle_id: ID!',
  },
  {
    name: 'a trip that ended with a photo of 0.8 MB',
    bytesPerSecond: weak,
    // Seven characters repeated 115,000 times are 805,000, the 0.8 MB of the name. The repeated
    // word also makes `field` occur in the content, so keep the two in step.
    work: server => endTripWithPhoto(server, 'signed '.repeat(115_000)),
    field: 'signed signed',
  },
]

/** Measures how long START TRIP covers the screen while the phone has a lot to sync. */
export async function bench(report: (line: string) => void) {
  for (const { name, ...rest } of cases) {
    // The elements are awaited one after the other, so the two runs never compete for the
    // processor.
    const [atOnce, amid] = [await timeStart(rest, false), await timeStart(rest, true)]
    const times = [atOnce, amid].map(ms => (ms / 1000).toFixed(1))
    report(`after ${name}: ${times[0]} s, in the middle of its exchange ${times[1]} s`)
  }
}

async function timeStart(
  { bytesPerSecond, prepare, work, field }: Omit<Case, 'name'>,
  isAmid: boolean,
) {
  const server = new BackendServer(`${createDataFolder()}/backend`)
  await server.initialize()
  // Dispatched before the login, so that the driver already has a trip when the app first asks.
  await server.office.dispatchTrip({ driver_email: demoDriver.email })
  const { API_URL: apiUrl } = Config
  const line = new SlowLine(server)
  const backend = createHttpBackend({
    apiUrl,
    // Cuts the base address off, so a request to `${apiUrl}/x` reaches the line as `/x`. `fetch`
    // may also get a URL object, hence the `String`.
    fetch: (url, init) => line.fetch(String(url).slice(apiUrl.length), init),
  })
  const app = startApplication({ backend })
  await app.hasStarted()
  const { dispatch, getState } = app
  await dispatch(login(demoDriver))
  // Has to follow `login`, since `addRecords` and `addTrucks` read the carrier of the user from
  // the state.
  if (prepare) await dispatch(prepare(server))
  // Without `work`, what the next dispatch sets off already runs at the slow speed. With `work`,
  // the line stays as it was until that is done, or ending the earlier trip would be slowed too.
  if (!work) line.bytesPerSecond = bytesPerSecond
  await dispatch(markUserAsLoggedIn())
  if (work) await dispatch(work(server))
  line.bytesPerSecond = bytesPerSecond
  if (isAmid) await line.waitFor(field)
  // Read this late because `endTripWithPhoto` ends the first trip and has another one dispatched.
  const [trip] = getState().tripWorkflow.tripQueue
  const ms = await time(() => dispatch(startTrip(trip.id!)))
  await app.end()
  return ms
}

/**
 * Starts and ends the waiting trip with a photo among its responses, then provides a second trip
 * for `timeStart` to start. The photo is the repeated text in a file, not an image.
 */
const endTripWithPhoto =
  (server: BackendServer, content: string): AsyncAction =>
  async ({ dispatch, getState }) => {
    await dispatch(startTrip(getState().tripWorkflow.tripQueue[0].id!))
    const path = `${files.temporary}/papers.jpg`
    await files.write(path, content)
    const photo = createResponse('file', new PickedPhoto(path))
    await dispatch(completeTask('report-weight', { name: 'Weight', responses: { photo } }))
    await dispatch(endTrip())
    await server.office.dispatchTrip({ driver_email: demoDriver.email })
    // Asks for the new trip at once, as `timeStart` takes the first one in `tripQueue` soon after.
    await dispatch(forceSync([SyncResources.DOWNLOAD_TRIP_WORKFLOWS]))
  }

/**
 * Saves each truck on both sides: its `id` on the server is the `remoteId` on the phone. The
 * server's trucks are copies of its first one with their own `id` and `vin`.
 */
const addTrucks =
  (server: BackendServer, count: number): AsyncAction =>
  async ({ db, getState }) => {
    const { carrierId } = getState().user!
    const [truck] = server.db.vehicles.all()
    for (let i = 0; i < count; i++) {
      // Twelve fixed characters and five digits give the 17 of a VIN, for example ending in 00007
      // for `i` = 7.
      const vin = `1FUJGLDRXCSB${String(i).padStart(5, '0')}`
      server.db.vehicles.save({ ...truck, id: `truck-${i}`, vin })
      await db.dispatch(saveVehicle(new Vehicle({ carrierId, remoteId: `truck-${i}`, vin })))
    }
  }

/** Adds one record per second, as modules do. */
const addRecords =
  (server: BackendServer, count: number): AsyncAction =>
  async ({ db, getState }) => {
    const { carrierId } = getState().user!
    // Uses a logger that the server has, so that the records belong to a device known to both.
    const [{ id: remoteId, product_name: productName, serial_number: serialNumber }] =
      server.db.loggers.all()
    const module = new Device({ carrierId, remoteId, productName, serialNumber })
    // The records refer to the id that saving returns, not to `remoteId`, so the device must be
    // saved first.
    const { id: deviceId } = await db.dispatch(saveDevice(module))
    // The first record is `count` seconds old and the last one second old, so none lies in the
    // future.
    const begin = Temporal.Now.instant().subtract({ seconds: count })
    const records = Array.from({ length: count }, (_, seconds) => {
      const at = begin.add({ seconds })
      // The odometer grows by 3600 / 40 = 90 an hour, close to the speed, and `rpm` climbs from
      // 1200 to 1599 before it starts again.
      return new RawData({
        deviceId,
        time: at,
        type: 'partial',
        rpm: 1200 + (seconds % 400),
        speed: 88.5,
        inMotion: true,
        odometer: 123_456.7 + seconds / 40,
        engineHours: 4567.25,
        engineRunning: true,
        gpsDateTime: at,
        gpsLat: 41.12345,
        gpsLon: -87.12345,
        seqNo: seconds,
      })
    })
    await db.dispatch(saveRawData(records))
  }
