/*
 * Saves reports and finds them by ID or by what is left to upload.
 */
import { assert } from 'app/core/assert'
import { Report } from 'app/models/reports/Report'
import { findModels } from './queries'
import { saveModel } from './records'

export function getReportById(id: number) {
  return findModels(Report).filter('id = @id', [id]).one()
}

export function saveReport(report: Report) {
  // Throws before an operation is created. Without a user, `getDirtyReports` would never find the
  // report, as NULL equals no ID.
  assert(report.userId !== null, 'report.userId is required')
  return saveModel(report)
}

/** Returns the reports with files that the backend doesn't have yet. */
export function getDirtyReports(userId: number) {
  return findModels(Report)
    .filter("remoteId IS NULL AND outputs <> '[]'")
    .filter('userId = @userId', [userId])
}
