import { assert } from 'app/core/assert'
import { shareWork } from 'app/core/async/shareWork'
import { getLogger } from 'app/core/logging'
import type { Report } from 'app/models/reports/Report'
import { files } from 'app/platform/files'
import { getAccessToken } from 'app/reducers/user'
import { getReportById, saveReport } from 'app/services/localStorage/reports'
import type { ActionContext, AsyncAction } from 'app/types'
import { getAbsoluteOutputPath } from './outputs'

const logger = getLogger('app.actions.dotInspection')

const shareUpload = shareWork<number, Report>()

/**
 * Uploads a stored report with its files, unless the backend already has it. Callers during an
 * upload wait for the same one.
 */
export const uploadReport =
  (id: number): AsyncAction<Report> =>
  async context =>
    shareUpload(context.db, id, () => send(id, context))

async function send(id: number, { backend, db, getState }: ActionContext) {
  const accessToken = getAccessToken(getState())
  const report = await db.dispatch(getReportById(id))
  assert(report, `report=${id} is gone`)
  if (report.remoteId) return report
  let sent = report
  try {
    for (const output of report.outputs) {
      const path = getAbsoluteOutputPath(output.localPath)
      const others = sent.outputs.filter(other => other !== output)
      if (await files.exists(path)) {
        const remoteId = await backend.uploadFileAtPath(accessToken, path)
        sent = sent.clone({ outputs: [...others, output.clone({ remoteId })] })
      } else {
        logger.error(`the file ${output.localPath} of report=${id} is gone`)
        sent = sent.clone({ outputs: others })
      }
    }
    // Without any file, the report would be empty.
    if (sent.outputs.length > 0) {
      sent = sent.clone({ remoteId: await backend.createReport(accessToken, sent.toBackend()) })
    }
    return sent
  } finally {
    // Store which files were uploaded, even if the rest has failed.
    if (sent !== report) await db.dispatch(saveReport(sent))
  }
}
