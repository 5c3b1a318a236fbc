import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { lazySync } from 'app/actions/sync'
import { startTrip } from 'app/actions/tripWorkflow'
import { sleep } from 'app/core/async/sleep'
import { Config } from 'app/core/Config'
import { Device, RawData, Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import { saveRawData } from 'app/services/localStorage/rawData'
import { saveDevice, saveVehicle } from 'app/services/localStorage/vehicles'
import { BackendServer } from 'simulation/backend/BackendServer'
import { fetchFrom } from 'simulation/backend/fetchFrom'
import { demoDriver } from 'simulation/backend/seed'
import { createDataFolder, startApplication } from 'simulation/testing/application'
import { time } from './measure'
import { SlowLine } from './SlowLine'

const truckCount = 200
const weakLine = 50_000
const goodLine = 1_000_000

/** How long START TRIP covers the screen while the phone has much else to exchange. */
export async function bench(report: (line: string) => void) {
  const cases = [
    { name: 'nothing else', bytesPerSecond: weakLine },
    { name: 'after 2 hours without a network', bytesPerSecond: weakLine, hours: 2 },
    { name: 'after 10 hours without a network', bytesPerSecond: weakLine, hours: 10 },
    { name: `after a log-in, with ${truckCount} trucks`, bytesPerSecond: goodLine, trucks: 200 },
  ]
  for (const { name, bytesPerSecond, hours = 0, trucks = 0 } of cases) {
    for (const pauseMs of [0, 8000]) {
      const ms = await timeStart(bytesPerSecond, hours, trucks, pauseMs)
      const line = `${bytesPerSecond / 1000} kB/s`
      report(`${name}, ${line}, tapped after ${pauseMs / 1000} s: ${(ms / 1000).toFixed(1)} s`)
    }
  }
}

async function timeStart(bytesPerSecond: number, hours: number, trucks: number, pauseMs: number) {
  const server = new BackendServer(`${createDataFolder()}/backend`)
  await server.initialize()
  const line = new SlowLine(Infinity)
  const { API_URL: apiUrl } = Config
  const backend = createHttpBackend({
    apiUrl,
    fetch: async (url, init = {}) => {
      const answer = await line.carry(init.body, () =>
        fetchFrom(server, String(url).slice(apiUrl.length), init),
      )
      return answer
    },
  })
  const app = startApplication({ backend })
  await app.hasStarted()
  const { dispatch, getState } = app
  const { db } = app.services
  await server.office.dispatchTrip({ driver_email: demoDriver.email })
  await dispatch(login(demoDriver))
  const { carrierId } = getState().user!
  await addTrucks(trucks)
  await addRecords(hours * 3600)
  dispatch(lazySync(Object.values(SyncResources)))
  line.bytesPerSecond = bytesPerSecond
  await dispatch(markUserAsLoggedIn())
  await sleep(pauseMs)
  const ms = await time(() => dispatch(startTrip(getState().tripWorkflow.tripQueue[0].id!)))
  await app.end()
  return ms

  async function addTrucks(count: number) {
    const [truck] = server.db.vehicles.all()
    for (let i = 0; i < count; i++) {
      const vin = `1FUJGLDRXCSB${String(i).padStart(5, '0')}`
      server.db.vehicles.save({ ...truck!, id: `truck-${i}`, vin })
      await db.dispatch(saveVehicle(new Vehicle({ carrierId, remoteId: `truck-${i}`, vin })))
    }
  }

  /** One a second, as modules give them. */
  async function addRecords(count: number) {
    const [logger] = server.db.loggers.all()
    const { id: deviceId } = await db.dispatch(
      saveDevice(
        new Device({
          carrierId,
          remoteId: logger!.id,
          productName: logger!.product_name,
          serialNumber: logger!.serial_number,
        }),
      ),
    )
    const now = Date.now()
    const records = Array.from({ length: count }, (_, i) => {
      const at = Temporal.Instant.fromEpochMilliseconds(now - 1000 * (count - i))
      return new RawData({
        deviceId,
        time: at,
        type: 'LIVE',
        vin: '1FUJGLDRXCSB00001',
        rpm: 1200 + (i % 400),
        speed: 88.5,
        inMotion: true,
        odometer: 123_456.7 + i / 40,
        engineHours: 4567.25,
        engineRunning: true,
        gpsDateTime: at,
        gpsLat: 41.12345 + i / 10_000,
        gpsLon: -87.12345,
      })
    })
    for (let i = 0; i < count; i += 1000) await db.dispatch(saveRawData(records.slice(i, i + 1000)))
  }
}
