import { assert } from 'app/core/assert'
import { sleep } from 'app/core/async/sleep'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { getLogNow } from 'app/models/log/logClock'
import type { DailyReport } from 'app/models/reports/DailyReport'
import { printDay } from 'app/models/reports/printDay'
import { type Report, ReportOutputType } from 'app/models/reports/Report'
import { pdf } from 'app/platform/pdf'
import type { PrintedDay } from 'app/platform/pdf/types'
import type { ActionContext, AsyncAction } from 'app/types'
import { addReportOutput, createPlace, getAbsoluteOutputPath } from './outputs'

const logger = getLogger('app.actions.dotInspection')

/** The PDF of each report, finished or in progress. A new report of the same days has its own. */
const paths = new WeakMap<readonly DailyReport[], Promise<string>>()

/**
 * Returns the path of the current report's PDF, which is created only once. After a failure, the
 * next call tries again.
 */
export const generatePdfReport = (): AsyncAction<string> => async context => {
  const report = context.getState().wizard.dotInspection?.report
  assert(report, 'Report object is invalid.')
  const { dailyReports } = report
  let path = paths.get(dailyReports)
  if (!path) {
    path = printReport(report, context)
    paths.set(dailyReports, path)
    path.catch(error => {
      logger.error(`Error generating PDF report: ${describeError(error)}`)
      paths.delete(dailyReports)
    })
  }
  return path
}

async function printReport(report: Report, { dispatch, getState }: ActionContext) {
  const { dailyReports } = report
  const today = getState().dailyLogs.today?.date
  const days: PrintedDay[] = []
  for (const day of dailyReports.toReversed()) {
    days.push(...printDay(day, day.date === today ? getLogNow(getState()) : null))
    // Let the app respond, because the officer may be looking through the logs in the meantime.
    await sleep(0)
  }
  // An earlier report may be finished after this one, so each needs a separate path.
  const localPath = await createPlace(`${dailyReports[0].filename}.pdf`)
  const path = getAbsoluteOutputPath(localPath)
  await pdf.write(days, path)
  logger.debug(`wrote pdf report to ${path}`)
  await dispatch(addReportOutput(report, ReportOutputType.Pdf, localPath))
  return path
}
