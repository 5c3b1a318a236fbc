/*
 * Saves four variants of one report and checks which of them count as not yet uploaded, how the
 * lookup by ID behaves, and that a report needs a user.
 */
import { Report, ReportOutput } from 'app/models/reports/Report'
import { findIds, openTestDatabase, saveAll } from 'simulation/testing/database'
import { expect, test } from 'vitest'
import { getDirtyReports, getReportById, saveReport } from './reports'

test('reports with files that the backend does not have are found', async () => {
  const db = await openTestDatabase()
  const createdAt = Temporal.Instant.from('2024-03-02T10:00Z')
  const blank = new Report({ userId: 1, createdAt, minDate: '2024-03-01', maxDate: '2024-03-02' })
  const written = blank.clone({ outputs: [new ReportOutput({ localPath: 'logs.pdf' })] })
  const reports = [blank, written, written.clone({ remoteId: 'a' }), written.clone({ userId: 2 })]
  await saveAll(db, reports.map(saveReport))

  // Report 1 has no files, report 3 has a remote ID, and report 4 belongs to user 2.
  expect(await findIds(db, getDirtyReports(1))).toEqual([2])
  expect(await db.dispatch(getReportById(2))).toEqual(written.clone({ id: 2 }))
  await expect(db.dispatch(getReportById(5))).rejects.toThrow('found 0')
  expect(() => saveReport(blank.clone({ userId: null }))).toThrow('report.userId is required')
})
