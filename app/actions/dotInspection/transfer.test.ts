/*
 * Runs whole transfers to the regulator from a logged-in phone to a simulated backend, and
 * disturbs them with hanging requests, refusals, lost responses and a dead network.
 * startInspection supplies the phone with helpers that read the phone's and the backend's records.
 * startSlowTransfer builds on it and returns while the upload still hangs, so each test can choose
 * how the transfer goes on. Those tests move the clock themselves, and a fault has to be stopped
 * before the hanging request can continue.
 */
import { login } from 'app/actions/onboarding'
import { changeUser, continueLogoutAfterFailure, markUserAsLoggedOut } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { addWizard } from 'app/actions/wizard'
import { BackendError } from 'app/models/BackendError'
import { SyncResources } from 'app/models/syncResources'
import { files } from 'app/platform/files'
import { getDirtyReports, getReportById, saveReport } from 'app/services/localStorage/reports'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { demoDriver } from 'simulation/backend/seed'
import { advanceTime, startClock } from 'simulation/testing/clock'
import { hang, loseResponse, refuse } from 'simulation/testing/faults'
import { findOutputFaults } from 'simulation/testing/findOutputFaults'
import { startLoggedInPhone } from 'simulation/testing/office'
import { expect, test, vi } from 'vitest'
import {
  generateReports,
  generateTextReports,
  getAbsoluteOutputPath,
  transferReportsToFMCSA,
  uploadReport,
} from '.'

async function startInspection() {
  const phone = await startLoggedInPhone()
  const { db, dispatch, getState, server } = phone
  dispatch(addWizard('dotInspection'))
  // Reads the state at each call, because a new report or a saved output replaces the object.
  const getReport = () => getState().wizard.dotInspection!.report!
  return {
    ...phone,
    // Leaves a report with its file on the phone, without transferring it.
    async prepare(comment: string) {
      const today = getState().dailyLogs.today!.date
      await dispatch(generateReports({ today, numberOfDays: 7, comment }))
      await dispatch(generateTextReports())
    },
    transfer: (comment = 'us5555') =>
      dispatch(transferReportsToFMCSA({ comment, numberOfDays: 7, protocol: 'email' })),
    getTransfer: () => getState().fmcsaTransfer,
    getStored: () => db.dispatch(getReportById(getReport().id!)),
    getUnsent: () => db.dispatch(getDirtyReports(getState().user!.id!)),
    readText: async (id: string) => new TextDecoder().decode(await server.db.readFile(id)),
  }
}

test('the regulator gets the file from the phone, completed with its check values', async () => {
  const { transfer, getStored, readText, server } = await startInspection()
  expect(await transfer()).toMatchObject({ transactionId: '12345' })
  expect(server.db.reports.all()).toMatchObject([{ output_file_comment: 'us5555' }])

  const { outputs } = (await getStored())!
  // The backend holds two files: the uploaded one under its remote ID, and the completed one under
  // the file's name.
  const filename = outputs[0].localPath
  const [sent, finished] = [await readText(outputs[0].remoteId!), await readText(filename)]
  expect(sent).toContain(',us5555,\r')
  expect(sent).toBe(await files.readText(getAbsoluteOutputPath(filename)))
  // Each line has its check value after the last comma. The file's check value comes after the last
  // title.
  const withoutValues = finished
    .replace(/,[0-9A-F]{2}(?=\r)/g, ',')
    .replace(/(End of File:\r)[0-9A-F]{4}/, '$1')
  // Without the check values, the finished file must equal the sent one, so the backend has
  // changed nothing else.
  expect(withoutValues).toBe(sent)
  expect(findOutputFaults(finished)).toEqual([])
})

test("a transfer isn't held up by an older report without its file or by a sync that hangs", async () => {
  const { prepare, transfer, getStored, getUnsent, ...phone } = await startInspection()
  const { db, dispatch, server } = phone
  await prepare('us5555')
  const old = (await getStored())!
  const outputs = old.outputs.map(output => output.clone({ localPath: 'gone.csv' }))
  // The older report is still to be uploaded, but its file doesn't exist at this path.
  await db.dispatch(saveReport(old.clone({ outputs })))

  const { hangs, stopFault } = hang(server, 'change_requests')
  const sync = dispatch(forceSync([SyncResources.DOWNLOAD_CHANGE_REQUESTS]))
  // Makes sure that the sync is really stuck before the transfer begins.
  await hangs
  expect(await transfer()).toMatchObject({ transactionId: '12345' })

  stopFault()
  await sync
  await dispatch(forceSync())
  expect(await getUnsent()).toEqual([])
  // Only the transferred report has arrived. The one without its file no longer counts as unsent,
  // so it isn't tried forever.
  expect(server.db.reports.all()).toHaveLength(1)
})

test("a second transfer on the same day doesn't change the file of the first one", async () => {
  const { prepare, transfer, readText, server, dispatch } = await startInspection()
  await prepare('us1')
  // Both reports cover the same days, so their files have the same name. The first is still
  // waiting on the phone and must not be overwritten.
  await transfer('us2')
  await dispatch(forceSync())
  const sent = server.db.reports.all().map(async ({ output_file_comment, files }) => {
    const [{ file_id }] = files as { file_id: string }[]
    return (await readText(file_id)).includes(`,${output_file_comment},\r`)
  })
  // Each uploaded file has the comment of its own report. The two values also show that there are
  // exactly two reports.
  expect(await Promise.all(sent)).toEqual([true, true])
})

test('a driver without an account is told how the officer can see the logs', async () => {
  const { transfer, dispatch } = await startInspection()
  await dispatch(changeUser(() => ({ remoteId: null, accessToken: null })))
  await expect(transfer()).rejects.toThrow('The officer can view them on this phone instead.')
})

// In the first case the backend has created nothing, in the second it has the report but the phone
// doesn't know. The phone sees an error in both, so it must try again without creating a
// duplicate.
test.each([
  ['refused', (server: BackendServer) => refuse(server, 'create_report', 'InternalError')],
  ['accepted without a response', (server: BackendServer) => loseResponse(server, 'create_report')],
])('a report that is %s stays on the phone and is uploaded once', async (_, disturb) => {
  const { transfer, getTransfer, getUnsent, server, dispatch } = await startInspection()
  const stopFault = disturb(server)
  await expect(transfer()).rejects.toBeInstanceOf(BackendError)
  expect(getTransfer()!.failure).toMatch(/try again/i)
  const [unsent] = await getUnsent()

  stopFault()
  // The sync and the direct upload compete for the same report, which must still arrive only once.
  await Promise.all([dispatch(forceSync()), dispatch(uploadReport(unsent.id!))])
  expect(await getUnsent()).toEqual([])
  expect(server.db.reports.all()).toHaveLength(1)
})

/**
 * The state of a transfer that has neither succeeded nor failed yet.
 */
const underWay = { transactionId: null, failure: null }

/** Starts a transfer whose upload still hangs after the driver has got the screens back. */
async function startSlowTransfer() {
  const inspection = await startInspection()
  const { backend, server, transfer } = inspection
  const send = vi.spyOn(backend, 'sendReportToFMCSA')
  const { hangs, stopFault } = hang(server, '/v1/files')
  startClock(new Date().toISOString())
  const begun = transfer()
  await hangs
  // By this time the action has returned to the driver, while the upload goes on in the
  // background.
  await advanceTime({ seconds: 21 })
  expect(await begun).toEqual(underWay)
  return { ...inspection, stopFault, send }
}

/** Advances the clock second by second, and gives the phone time to work in between. */
const pollSeconds = <T>(read: () => T) =>
  expect.poll(async () => {
    await advanceTime({ seconds: 1 })
    return read()
  })

test('a slow transfer survives a lost connection, and the regulator gets the logs once', async () => {
  const { backend, getTransfer, stopFault, network, send } = await startSlowTransfer()
  // The first upload began before this spy, so only repeated attempts are counted.
  const upload = vi.spyOn(backend, 'uploadFileAtPath')
  network.isOff = true
  // The request is released while the network is off, so it can't succeed and the phone has to try
  // again.
  stopFault()
  await pollSeconds(() => upload.mock.calls.length).toBeGreaterThan(1)
  expect(getTransfer()).toEqual(underWay)

  network.isOff = false
  await pollSeconds(getTransfer).toMatchObject({ transactionId: '12345' })
  // Repeated uploads must not lead to repeated messages to the regulator.
  expect(send).toHaveBeenCalledTimes(1)
})

test("a driver's logs aren't sent after the next driver has logged in", async () => {
  const { backend, dispatch, stopFault, network, server } = await startSlowTransfer()
  const upload = vi.spyOn(backend, 'uploadFileAtPath')
  network.isOff = true
  stopFault()
  await pollSeconds(() => upload.mock.calls.length).toBe(1)
  await dispatch(continueLogoutAfterFailure())
  network.isOff = false
  await dispatch(login({ ...demoDriver, email: 'codriver@korvanta.example', force: true }))
  // Gives a leftover attempt of the previous driver time to show itself. The count must stay at
  // the one attempt made before the logout.
  await advanceTime({ seconds: 20 })
  expect(upload).toHaveBeenCalledTimes(1)
  expect(server.db.reports.all()).toEqual([])
})

type SlowTransfer = Awaited<ReturnType<typeof startSlowTransfer>>

// Each case has a name, the way the transfer ends, how often the regulator is sent the logs, and
// what differs from a transfer under way. Null means that no transfer is left in the state.
test.each<[string, (transfer: SlowTransfer) => Promise<unknown>, number, object | null]>([
  [
    'half an hour',
    async ({ stopFault }) => {
      // The time passes before the fault is stopped, so the transfer has to give up while its
      // upload still hangs.
      await advanceTime({ minutes: 30 })
      stopFault()
    },
    0,
    { failure: expect.any(String) },
  ],
  [
    'a logout',
    ({ dispatch, stopFault }) => {
      // The logout begins first, so the released upload continues while the driver is being logged
      // out.
      const logout = dispatch(markUserAsLoggedOut())
      stopFault()
      return logout
    },
    0,
    null,
  ],
  [
    'the next transfer',
    ({ stopFault, transfer }) => {
      // The new transfer starts while the old one hangs. Then both could go on, but only one may
      // send.
      const next = transfer()
      stopFault()
      return next
    },
    1,
    { transactionId: '12345' },
  ],
])('%s ends a slow transfer', async (_, end, times, expected) => {
  const slow = await startSlowTransfer()
  await end(slow)
  await expect.poll(slow.getUnsent).toEqual([])
  await advanceTime({ seconds: 1 })
  // For half an hour, this expects a null transaction ID and some failure text.
  expect(slow.getTransfer()).toEqual(expected && { ...underWay, ...expected })
  expect(slow.send).toHaveBeenCalledTimes(times)
})
