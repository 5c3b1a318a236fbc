/*
 * Stores drivers' reports, completes their files on sending, and collects diagnostics from phones.
 * A report takes two calls: create_report saves the input and returns an ID, then send_report
 * looks up that ID and rewrites the CSV files from the template saved with it.
 */
import { isFileName } from 'app/core/isFileName'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import { Model } from 'app/models/RecordBase'
import { DailyReport } from 'app/models/reports/DailyReport'
import { ReportOutputType } from 'app/models/reports/Report'
import { writeOutputFile } from 'app/models/reports/writeOutputFile'
import type { Call } from './Call'
import type { Subject } from './resolvers'

const logger = getLogger('app.services.backend.mock')

interface SentReport {
  template: { daily_reports: readonly object[] }
  files: readonly { type: string; filename: string }[]
}

/** Adds the check values that the regulator requires. Files keep the names that they had. */
function finishFiles(report: object, { db }: Call) {
  // The cast relies on create_report, which saves the template and the files as they came in the
  // input.
  const { template, files } = report as SentReport
  const days = template.daily_reports.map(day => Model.deserialize(day, DailyReport))
  for (const { type, filename } of files) {
    // The names come from the input, so one that isFileName rejects is skipped without an error,
    // like files of other types.
    if (type !== ReportOutputType.Csv || !isFileName(filename)) continue
    db.writeFile(filename, new TextEncoder().encode(writeOutputFile(days, true)))
  }
}

export const reports = {
  mutations: {
    create_report(input: { created_at: string }, call) {
      const { db } = call
      const driver_id = call.driver().id
      // If a phone misses the answer, it sends the same report again.
      const known = db.reports.find(
        report => report.driver_id === driver_id && report.created_at === input.created_at,
      )
      // The input is spread first, so it can't set id or driver_id. A repeated report keeps its
      // first ID.
      return { report: db.reports.save({ ...input, id: known?.id ?? db.createId(), driver_id }) }
    },

    send_report({ report_id }: { report_id: string }, call) {
      const report = call.db.reports.get(report_id)
      // An unknown ID yields undefined here, so it fails with the same error as another driver's
      // report.
      if (report?.driver_id !== call.driver().id) throw new BackendError(BackendError.NodeNotFound)
      finishFiles(report, call)
      return { transaction_id: '12345' }
    },

    /** These are allowed without a login, because they show why nothing else works. */
    save_client_diagnostics(input: { logs: readonly string[] }, call) {
      call.verifyIfGiven()
      const transaction_id = call.db.createId()
      call.db.append('diagnostics', [{ transaction_id, ...input }])
      logger.debug(`received diagnostics=${transaction_id} with ${input.logs.length} log records`)
      return { transaction_id }
    },
  },
} satisfies Subject
