import { changeUser } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { addWizard } from 'app/actions/wizard'
import { BackendError } from 'app/models/BackendError'
import { SyncResources } from 'app/models/syncResources'
import { files } from 'app/platform/files'
import { getDirtyReports, getReportById, saveReport } from 'app/services/localStorage/reports'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { hang, lose, refuse } from 'simulation/testing/faults'
import { findOutputFaults } from 'simulation/testing/findOutputFaults'
import { startPhoneWithOffice } from 'simulation/testing/office'
import { expect, test } from 'vitest'
import {
  generateReports,
  generateTextReports,
  getAbsoluteOutputPath,
  transferReportsToFMCSA,
  uploadReport,
} from '.'

async function startInspection() {
  const phone = await startPhoneWithOffice()
  const { db, dispatch, getState, server } = phone
  dispatch(addWizard('dotInspection'))
  const getReport = () => getState().wizard.dotInspection!.report!
  return {
    ...phone,
    async prepare(comment = 'us5555') {
      const today = getState().dailyLogs.today!.date
      await dispatch(generateReports({ today, numberOfDays: 7, comment }))
      await dispatch(generateTextReports())
      return getReport().outputs[0].localPath
    },
    transfer: () => dispatch(transferReportsToFMCSA('email')),
    getId: () => getState().wizard.dotInspection!.fmcsaTransactionId,
    getStored: () => db.dispatch(getReportById(getReport().id!)),
    getUnsent: () => db.dispatch(getDirtyReports(getState().user!.id!)),
    readText: async (id: string) => new TextDecoder().decode(await server.db.readFile(id)),
  }
}

test('the regulator gets the file of the phone, finished with its check values', async () => {
  const { prepare, transfer, getId, getStored, readText, server } = await startInspection()
  const filename = await prepare()
  await transfer()
  expect(getId()).toBe('12345')
  expect(server.db.reports.all()).toMatchObject([{ output_file_comment: 'us5555' }])

  const { outputs } = (await getStored())!
  const [sent, finished] = [await readText(outputs[0].remoteId!), await readText(filename)]
  expect(sent).toContain(',us5555,\r')
  expect(sent).toBe(await files.readText(getAbsoluteOutputPath(filename)))
  // Each line's value follows its last comma, the file's the last title.
  const withoutValues = finished
    .replace(/,[0-9A-F]{2}(?=\r)/g, ',')
    .replace(/(End of File:\r)[0-9A-F]{4}/, '$1')
  expect(withoutValues).toBe(sent)
  expect(findOutputFaults(finished)).toEqual([])
})

test('an older report without its file, and a synchronisation that hangs, hold up no transfer', async () => {
  const { prepare, transfer, getId, getStored, getUnsent, ...phone } = await startInspection()
  const { db, dispatch, server } = phone
  await prepare()
  const old = (await getStored())!
  const outputs = old.outputs.map(output => output.clone({ localPath: 'gone.csv' }))
  await db.dispatch(saveReport(old.clone({ outputs })))

  const { hangs, mend } = hang(server, 'change_requests')
  const sync = dispatch(forceSync([SyncResources.DOWNLOAD_CHANGE_REQUESTS]))
  await hangs
  await prepare()
  await transfer()
  expect(getId()).toBe('12345')

  mend()
  await sync
  await dispatch(forceSync())
  expect(await getUnsent()).toEqual([])
  expect(server.db.reports.all()).toHaveLength(1)
})

test('a second transfer of the day leaves the file of the first one alone', async () => {
  const { prepare, transfer, readText, server, dispatch } = await startInspection()
  await prepare('us1')
  await prepare('us2')
  await transfer()
  await dispatch(forceSync())
  const sent = server.db.reports.all().map(async ({ output_file_comment, files }) => {
    const [{ file_id }] = files as { file_id: string }[]
    return (await readText(file_id)).includes(`,${output_file_comment},\r`)
  })
  expect(await Promise.all(sent)).toEqual([true, true])
})

test('a driver without an account is told how the officer gets the logs', async () => {
  const { prepare, transfer, dispatch } = await startInspection()
  await prepare()
  await dispatch(changeUser(() => ({ remoteId: null, accessToken: null })))
  await expect(transfer()).rejects.toThrow('The officer can view them on this phone instead.')
})

test.each([
  ['refused', (server: BackendServer) => refuse(server, 'create_report', 'InternalError')],
  ['taken without an answer', (server: BackendServer) => lose(server, 'create_report')],
])('a report that is %s stays, and arrives once', async (_, disturb) => {
  const { prepare, transfer, getId, getUnsent, server, dispatch } = await startInspection()
  await prepare()
  const mend = disturb(server)
  await expect(transfer()).rejects.toBeInstanceOf(BackendError)
  expect(getId()).toBeNull()
  const [unsent] = await getUnsent()

  mend()
  await Promise.all([transfer(), dispatch(uploadReport(unsent.id!))])
  expect(getId()).toBe('12345')
  expect(server.db.reports.all()).toHaveLength(1)
})
