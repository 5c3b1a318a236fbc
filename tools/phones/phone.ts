import 'app/polyfills'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { fcmMessageReceived } from 'app/actions/app'
import { processChangeRequest } from 'app/actions/changeRequests'
import { editHeaderFields } from 'app/actions/dailyLog'
import { setCurrentDutyStatus } from 'app/actions/eld'
import { sendMessage } from 'app/actions/messaging'
import { login } from 'app/actions/onboarding'
import {
  continueLogoutAfterFailure,
  markUserAsLoggedIn,
  markUserAsLoggedOut,
  updateProfile,
} from 'app/actions/profile'
import { forceSync, manualSync } from 'app/actions/sync'
import {
  beginNewDVIR,
  loadUserDVIRs,
  signDVIRAsFollowupDriver,
  signDVIRAsMechanic,
  updateDefectInWorkingDVIR,
} from 'app/actions/vehicleInspection'
import { configureLogging } from 'app/configureLogging'
import { sleep } from 'app/core/async/sleep'
import { Config } from 'app/core/Config'
import { describeError } from 'app/core/errors'
import { createServices } from 'app/createServices'
import { LoadingState } from 'app/models/LoadingState'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import { LogIssueStatus } from 'app/models/log/dailyLogConstants'
import { ChangeRequests, Device, FcmMessage, RawData, Vehicle } from 'app/models/ModelRegistry'
import { getSid } from 'app/models/messaging/channelEntries'
import { SyncResources } from 'app/models/syncResources'
import { DVIRDefect } from 'app/models/vehicleInspection/DVIRParts'
import { DVIRStatus } from 'app/models/vehicleInspection/dvirConstants'
import { connectivity } from 'app/platform/connectivity'
import { sqlite } from 'app/platform/sqlite'
import type { SqliteConnection } from 'app/platform/sqlite/types'
import { mainSaga } from 'app/sagas'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import { getUnsentDailyLogEvents } from 'app/services/localStorage/dailyLogs'
import { saveRawData } from 'app/services/localStorage/rawData'
import { saveDevice } from 'app/services/localStorage/vehicles'
import type { ActionContext, AsyncAction } from 'app/types'
import { demoDriver } from 'simulation/backend/seed'
import { openInspections, signature } from 'simulation/testing/inspections'
import { fileReceipt } from 'simulation/testing/papers'
import { describeEvent } from './describeEvent'
import { moveClock } from './moveClock'
import { describeTrip, workOnTrip } from './workOnTrip'

// A phone without its screens: the parent process tells what its driver does.

export interface Command {
  id: number
  name: keyof typeof commands
  /** Varies what is done. */
  value: number
}

export interface Answer {
  id: number
  result?: unknown
  error?: string
  /** Events that are recorded here and, as far as the phone knows, nowhere else. */
  unsent: string[]
}

export interface PhoneState {
  isLoggedIn: boolean
  fatalError: string | null
  /** What is still to be exchanged with the back-end. */
  pending: string[]
}

const { CLOCK_MINUTES, DRIVER_EMAIL, IS_DISK_FULL } = process.env
const driver = { ...demoDriver, ...(DRIVER_EMAIL && { email: DRIVER_EMAIL }) }
if (CLOCK_MINUTES) moveClock(Number(CLOCK_MINUTES))
adaptDatabase()
const reportNetwork = adaptConnectivity()
const services = createServices(configureLogging()) as ActionContext
services.backend = createHttpBackend({ apiUrl: Config.API_URL, operationsPerSecond: Infinity })
const { db, dispatch, getState } = services

let isLoggingIn = false
/** The driver has only two hands. */
let isWriting = false

const commands = {
  logIn: () => async () => {
    // Between its two steps nothing else would tell that a log-in is under way.
    if (isLoggingIn || getState().user?.isLoggedIn || getState().busy.isBusy) return
    isLoggingIn = true
    try {
      await dispatch(login({ ...driver, force: true }))
      await dispatch(markUserAsLoggedIn())
    } finally {
      isLoggingIn = false
    }
  },
  logOut: whenLoggedIn(() => async () => {
    await dispatch(markUserAsLoggedOut()).catch(() => dispatch(continueLogoutAfterFailure()))
  }),
  /** Gives the note that the change carries, once it is confirmed. */
  changeStatus: whenLoggedIn(changeStatus),
  editTrailer: whenLoggedIn(value =>
    editHeaderFields(getState().dailyLogs.today!.date, { trailerInfo: `T-${value}` }),
  ),
  editProfile: whenLoggedIn(value =>
    updateProfile({ phoneNumber: `1816555${1000 + (value % 1000)}` }),
  ),
  answerRequest: whenLoggedIn(answerRequest),
  /** Both give the note that the paper carries, once the driver may put it away. */
  fileReceipt: whenLoggedIn(write('Receipt', fileReceipt)),
  inspect: whenLoggedIn(write('Inspection', inspect)),
  signInspection: whenLoggedIn(signInspection),
  /** Gives the text, once it is stored. */
  writeMessage: whenLoggedIn(writeMessage),
  workOnTrip: whenLoggedIn(workOnTrip),
  describeTrip,
  synchronize: whenLoggedIn(() => forceSync()),
  freeDisk: () => () => limitDatabase(2 ** 30),
  moveClock: value => async () => moveClock(value),
  connect: () => async () => reportNetwork(true),
  disconnect: () => async () => reportNetwork(false),
  timeLogIn: () => measure(login(demoDriver)),
  timeUpload: () => measure(uploadAllLogs()),
  timeRawDataUpload: () => async () => {
    // Nobody's log-in waits for it.
    await dispatch(markUserAsLoggedIn())
    await dispatch(forceSync())
    await dispatch(recordDay())
    return dispatch(measure(forceSync([SyncResources.UPLOAD_RAW_DATA])))
  },
  getLogs: () => async () => getState().dailyLogs.all.map(log => log.toBackend()),
  getReceipts: () => async () =>
    getState().documents.documents.map(document => document.responses.at(-1)!.value),
  getInspections: () => async () => {
    const { getWizard } = openInspections(services)
    await dispatch(loadUserDVIRs())
    return getWizard().userDVIRs.map(dvir => `${dvir.remoteId} ${dvir.version} ${dvir.status}`)
  },
  /** Those of each channel, oldest first. */
  getMessages: () => async () =>
    getState().messages.chatChannels.map(entry => [
      getSid(entry),
      entry.channelMessages.map(({ text }) => text).reverse(),
    ]),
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

/** Nobody can do anything while the screen is covered. */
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

function writeMessage(value: number): AsyncAction<string> {
  return async () => {
    const channel = value % 2 ? getState().messages.channelOrder.at(-1) : undefined
    const text = `Message ${value} for ${channel ?? 'the first channel'}`
    await dispatch(sendMessage(channel ?? null, { text }))
    return text
  }
}

function write(kind: string, file: (note: string) => AsyncAction) {
  return (value: number): AsyncAction<string | undefined> =>
    async () => {
      if (isWriting) return
      isWriting = true
      try {
        const note = `${kind} ${value}`
        await dispatch(file(note))
        return note
      } finally {
        isWriting = false
      }
    }
}

/** Of a truck that only the driver knows. */
function inspect(note: string): AsyncAction {
  return async () => {
    const { begin, finish } = openInspections(services)
    dispatch(beginNewDVIR())
    await begin(new Vehicle({ vin: '-1FUJA6CK14LM94383', cmvPowerUnitNumber: 'PL-900' }))
    dispatch(updateDefectInWorkingDVIR(new DVIRDefect({ unit: 'Horns', notes: 'Silent' })))
    await finish(note)
  }
}

/** First a mechanic signs for the oldest that is open, then the driver. */
function signInspection(): AsyncAction {
  return async () => {
    const { getWizard } = openInspections(services)
    await dispatch(loadUserDVIRs())
    const dvir = getWizard().userDVIRs.find(({ status }) => status !== DVIRStatus.RESOLVED)
    if (!dvir) return
    const mechanic = { firstName: 'Walt', lastName: 'Jankowski', defectsCorrected: true }
    await dispatch(
      dvir.status === DVIRStatus.PENDING_SUPPORT_REVIEW
        ? signDVIRAsMechanic(dvir, { ...signature, ...mechanic })
        : signDVIRAsFollowupDriver(dvir, signature),
    )
  }
}

function answerRequest(value: number): AsyncAction {
  return async () => {
    const { LOCALLY_OPENED, ACCEPTED, REJECTED } = ChangeRequestStatus
    const request = getState().changeRequests.all.find(({ status }) => status === LOCALLY_OPENED)
    if (!request) return
    const fields =
      request instanceof ChangeRequests.EditHeaderFields
        ? request.payload.fields.map(({ field, value }) => ({
            field,
            value,
            status: LogIssueStatus.Accepted,
          }))
        : undefined
    const status = value % 3 ? ACCEPTED : REJECTED
    await dispatch(processChangeRequest({ request, status, fields }))
  }
}

/** With less than it has, the database can't grow. */
async function limitDatabase(pages: number) {
  await db.dispatch(tx => tx.executeSql(`PRAGMA max_page_count=${pages}`))
}

/** Node tells nothing of its network. */
function adaptConnectivity() {
  const listeners = new Set<(isOnline: boolean) => void>()
  connectivity.listen = onChange => {
    listeners.add(onChange)
    return () => listeners.delete(onChange)
  }
  return (isOnline: boolean) => {
    for (const report of listeners) report(isOnline)
  }
}

/** On phones SQLite answers from another thread, and others get their turn meanwhile. */
function adaptDatabase() {
  const { open } = sqlite
  const later = async <T>(result: Promise<T>) => {
    const [value] = await Promise.all([result, new Promise(resolve => setImmediate(resolve))])
    return value
  }
  sqlite.open = async name => {
    const connection = await open(name)
    // The lock comes first, as always.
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

/** How long it takes, and the longest time for which the phone answered to nothing. */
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

/** Ten hours with a record a second. */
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

async function getUnsent() {
  const userId = getState().user?.id
  if (!userId) return []
  const events = await db.dispatch(getUnsentDailyLogEvents(userId))
  return events.map(event => describeEvent(event.toBackend()))
}

services.runSaga(mainSaga)
while (getState().app.loadingState !== LoadingState.RUNNING) {
  if (getState().app.fatalError) {
    await services.logging.close()
    process.exit(1)
  }
  await sleep(5)
}

process.on('message', async (message: Command | { notice: Record<string, unknown> }) => {
  if ('notice' in message) {
    dispatch(fcmMessageReceived(new FcmMessage({ data: message.notice })))
    return
  }
  const { id, name, value } = message
  const answer: Answer = { id, unsent: [] }
  try {
    answer.result = await dispatch(commands[name](value))
  } catch (error) {
    answer.error = describeError(error)
  }
  answer.unsent = await getUnsent()
  process.send!(answer)
})
