import 'simulation/testing/temporal'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { editHeaderFields } from 'app/actions/dailyLog'
import { setCurrentDutyStatus } from 'app/actions/eld'
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { forceSync, manualSync } from 'app/actions/sync'
import { configureLogging } from 'app/configureLogging'
import { sleep } from 'app/core/async/sleep'
import { Config } from 'app/core/Config'
import { describeError } from 'app/core/errors'
import { createServices } from 'app/createServices'
import { LoadingState } from 'app/models/LoadingState'
import { Device, RawData } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { sqlite } from 'app/platform/sqlite'
import type { SqliteConnection } from 'app/platform/sqlite/types'
import { mainSaga } from 'app/sagas'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import { saveRawData } from 'app/services/localStorage/rawData'
import { saveDevice } from 'app/services/localStorage/vehicles'
import type { ActionContext, AsyncAction } from 'app/types'
import { demoDriver } from 'simulation/backend/seed'
import { moveClock } from './moveClock'

// A phone without screens. The parent process decides what its driver does.

export interface Command {
  id: number
  name: keyof typeof commands
  /** Varies the details of the command. */
  value: number
}

export interface Answer {
  id: number
  result?: unknown
  error?: string
}

export interface PhoneState {
  isLoggedIn: boolean
  fatalError: string | null
  /** Everything that still has to be synced with the backend. */
  pending: string[]
}

const { CLOCK_MINUTES, IS_DISK_FULL } = process.env
if (CLOCK_MINUTES) moveClock(Number(CLOCK_MINUTES))
adaptDatabase()
const services = createServices(configureLogging()) as ActionContext
services.backend = createHttpBackend({ apiUrl: Config.API_URL, operationsPerSecond: Infinity })
const { db, dispatch, getState } = services

const commands = {
  logIn: () => async () => {
    if (getState().user?.isLoggedIn || getState().busy.isBusy) return
    await dispatch(login({ ...demoDriver, force: true }))
    await dispatch(markUserAsLoggedIn())
  },
  /** Returns the note of the change once it is saved. */
  changeStatus: whenLoggedIn(changeStatus),
  synchronize: whenLoggedIn(() => forceSync()),
  freeDisk: () => () => limitDatabase(2 ** 30),
  moveClock: value => async () => moveClock(value),
  timeLogIn: () => measure(login(demoDriver)),
  timeUpload: () => measure(uploadAllLogs()),
  timeRawDataUpload: () => async () => {
    // Raw data isn't uploaded during the login, so finish that first.
    await dispatch(markUserAsLoggedIn())
    await dispatch(forceSync())
    await dispatch(recordDay())
    return dispatch(measure(forceSync([SyncResources.UPLOAD_RAW_DATA])))
  },
  getLogs: () => async () => getState().dailyLogs.all.map(log => log.toBackend()),
  getState: () => async (): Promise<PhoneState> => {
    const { app, messages, sync, user } = getState()
    return {
      isLoggedIn: user?.isLoggedIn ?? false,
      fatalError: app.fatalError && describeError(app.fatalError),
      pending: [
        ...sync.resources,
        ...sync.lazyResources,
        ...sync.failedResources,
        ...messages.unsentMessages.map(({ text }) => text!),
        ...messages.expectedChannels.map(({ channelSid }) => channelSid),
      ],
    }
  },
} satisfies Record<string, (value: number) => AsyncAction<unknown>>

/** Ignores the command if the driver is logged out or a busy screen blocks the app. */
function whenLoggedIn(command: (value: number) => AsyncAction<unknown>) {
  return (value: number): AsyncAction<unknown> =>
    async () =>
      getState().user?.isLoggedIn && !getState().busy.isBusy ? dispatch(command(value)) : undefined
}

function changeStatus(value: number): AsyncAction<string> {
  return async () => {
    const note = `Note ${value}`
    await dispatch(setCurrentDutyStatus(1 + (value % 4), true, note, 'Depot'))
    return note
  }
}

/** Limits the database to a number of pages. If it already has more, it can't grow. */
async function limitDatabase(pages: number) {
  await db.dispatch(tx => tx.executeSql(`PRAGMA max_page_count=${pages}`))
}

/** Lets other code run during each call. On phones, SQLite works on another thread. */
function adaptDatabase() {
  const { open } = sqlite
  const later = async <T>(result: Promise<T>) => {
    const [value] = await Promise.all([result, new Promise(resolve => setImmediate(resolve))])
    return value
  }
  sqlite.open = async name => {
    const connection = await open(name)
    // The lock has to come first, as in the app.
    const pragmas = ['locking_mode=EXCLUSIVE', 'journal_mode=WAL', 'max_page_count=1']
    for (const pragma of IS_DISK_FULL ? pragmas : []) {
      const statement = await connection.prepare(`PRAGMA ${pragma}`)
      await statement.all([])
      await statement.finalize()
    }
    const prepare: SqliteConnection['prepare'] = async sql => {
      const statement = await connection.prepare(sql)
      return {
        ...statement,
        run: values => later(statement.run(values)),
        all: values => later(statement.all(values)),
      }
    }
    return { ...connection, prepare }
  }
}

/** Measures how long an action takes, and for how long it blocked the phone at most. */
function measure(action: AsyncAction): AsyncAction<{ ms: number; longestBlockMs: number }> {
  return async () => {
    const delays = monitorEventLoopDelay({ resolution: 1 })
    const start = performance.now()
    delays.enable()
    await dispatch(action)
    delays.disable()
    return { ms: performance.now() - start, longestBlockMs: delays.max / 1e6 }
  }
}

function uploadAllLogs(): AsyncAction {
  return async () => {
    for (const { date } of getState().dailyLogs.all)
      await dispatch(editHeaderFields(date, { trailerInfo: 'T-1' }))
    await dispatch(manualSync({ resources: [SyncResources.UPLOAD_DAILY_LOGS] }))
  }
}

/** Stores the raw data of ten hours, with one record per second. */
function recordDay(): AsyncAction {
  return async () => {
    const names = { productName: 'PT40', serialNumber: '40A000117' }
    const { carrierId } = getState().user!
    const { id } = await db.dispatch(saveDevice(new Device({ ...names, carrierId })))
    const time = Temporal.Now.instant()
    const record = new RawData({ deviceId: id, type: 'partial', time, ...readings })
    await db.dispatch(saveRawData(Array.from({ length: 36_000 }, () => record)))
  }
}

const readings = {
  vin: '1M8GDM9AXKP042788',
  rpm: 1350,
  speed: 88,
  odometer: 201234.5,
  engineHours: 5012.35,
  engineRunning: true,
  gpsLat: 41.87811,
  gpsLon: -87.6298,
  seqGen: 20240115,
  seqNo: 4711,
  firmwareVersion: '86,1,4',
}

services.runSaga(mainSaga)
while (getState().app.loadingState !== LoadingState.RUNNING) {
  if (getState().app.fatalError) {
    await services.logging.close()
    process.exit(1)
  }
  await sleep(5)
}

process.on('message', async ({ id, name, value }: Command) => {
  const answer: Answer = { id }
  try {
    answer.result = await dispatch(commands[name](value))
  } catch (error) {
    answer.error = describeError(error)
  }
  process.send!(answer)
})
