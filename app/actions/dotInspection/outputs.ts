import { withBusyFlag } from 'app/actions/busy'
import { lazySync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { type Report, ReportOutput, ReportOutputType } from 'app/models/reports/Report'
import { writeOutputFile } from 'app/models/reports/writeOutputFile'
import { SyncResources } from 'app/models/syncResources'
import { files } from 'app/platform/files'
import { saveReport } from 'app/services/localStorage/reports'
import type { AsyncAction } from 'app/types'
import { SET_REPORT } from './types'

const logger = getLogger('app.actions.dotInspection')

/** Returns the full path of a report's file. A relative path is in the documents folder. */
export const getAbsoluteOutputPath = (path: string) =>
  path.startsWith('/') ? path : `${files.documents}/${path}`

/**
 * Writes the file for the regulator. The check values are missing, because the backend adds them.
 */
export const generateTextReports = (): AsyncAction<Report> =>
  withBusyFlag('PREPARING REPORT', async ({ dispatch, getState }) => {
    const report = getState().wizard.dotInspection?.report
    assert(report, 'Report object is invalid.')
    const localPath = await findPlace(`${report.dailyReports.at(-1)!.filename}.csv`)
    const path = getAbsoluteOutputPath(localPath)
    await files.write(path, writeOutputFile(report.dailyReports))
    logger.debug(`wrote csv report to ${path}`)
    return dispatch(addReportOutput(report, ReportOutputType.Csv, localPath))
  })

/**
 * Returns a path for the file. Never replaces an existing file, because that file may still have to
 * be uploaded, with another comment.
 */
const findPlace = async (name: string) =>
  (await files.exists(getAbsoluteOutputPath(name))) ? createPlace(name) : name

/** Creates a separate folder for the file, because reports of the same days have the same name. */
export async function createPlace(name: string) {
  const folder = crypto.randomUUID()
  await files.createFolder(getAbsoluteOutputPath(folder))
  return `${folder}/${name}`
}

/** Adds a file to the report and stores the report, which the next sync uploads. */
export const addReportOutput =
  (
    report: Report,
    type: (typeof ReportOutputType)[keyof typeof ReportOutputType],
    localPath: string,
  ): AsyncAction<Report> =>
  async ({ db, dispatch, getState }) => {
    const output = new ReportOutput({ type, localPath, createdAt: report.createdAt })
    logger.debug('saving report')
    const saved = await db.dispatch(
      saveReport(report.clone({ outputs: [...report.outputs, output] })),
    )
    dispatch(lazySync([SyncResources.UPLOAD_REPORTS]))
    // The officer may have started again in the meantime.
    if (getState().wizard.dotInspection?.report === report) {
      dispatch({ type: SET_REPORT, report: saved })
    }
    return saved
  }
