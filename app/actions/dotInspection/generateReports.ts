import { withBusyFlag } from 'app/actions/busy'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { LogDate } from 'app/models/log/LogDate'
import type { DailyLog } from 'app/models/ModelRegistry'
import { buildDailyReport } from 'app/models/reports/buildReport/buildDailyReport'
import type { DailyReport } from 'app/models/reports/DailyReport'
import { Report } from 'app/models/reports/Report'
import type { AsyncAction } from 'app/types'
import { ADD_DAILY_REPORT, SET_REPORT } from './types'

interface ReportPeriod {
  /** The last day, "YYYY-MM-DD". */
  today: string
  /** How many days before the last day are included. */
  numberOfDays: number
  /** The officer's comment for the output file. */
  comment?: string
  /** If true, a day without a log is reported with the status in which the previous day ended. */
  includeMissingDays?: boolean
}

const logger = getLogger('app.actions.dotInspection')

/**
 * Creates reports for the days of an inspection, as they are now. The reports are stored together
 * with their first file.
 */
export const generateReports = ({
  today,
  numberOfDays,
  comment = '',
  includeMissingDays = false,
}: ReportPeriod): AsyncAction<Report> =>
  withBusyFlag('PREPARING REPORTS', ({ dispatch, getState }) => {
    const { user, dailyLogs, changeRequests } = getState()
    assert(user, 'user missing')
    const dates = Array.from({ length: numberOfDays + 1 }, (_, index) =>
      LogDate.offset(today, index - numberOfDays),
    )
    logger.debug(`Planning to generate reports for the following days: ${JSON.stringify(dates)}`)
    const fileTimezone = dailyLogs.all.findLast(log => log.date <= today)?.carrier.timezone
    const reports: DailyReport[] = []
    let sourceSequenceNo = 0
    let lastLog: DailyLog | undefined = dailyLogs.all.findLast(log => log.date < dates[0])
    for (const date of dates) {
      const log = dailyLogs.byDate[date]
      const basis = log ?? (includeMissingDays ? lastLog : undefined)
      if (!basis) {
        logger.debug(`Daily log for ${date} does not exist, skipping...`)
        continue
      }
      logger.debug(`Creating ${log ? '' : 'placeholder '}report object for ${date}...`)
      const reportObj = buildDailyReport({
        date,
        dailyLog: basis,
        dailyLogs,
        comment,
        requests: changeRequests.byDate[date],
        isMissingDay: !log,
        fileTimezone,
      })
      dispatch({ type: ADD_DAILY_REPORT, date, reportObj })
      reports.push(reportObj)
      lastLog = basis
      if (log) sourceSequenceNo = Math.max(sourceSequenceNo, log.sourceSequenceNo)
    }
    assert(reports.length > 0, `there is no log from ${dates[0]} to ${today}`)
    const report = new Report({
      userId: user.id,
      sourceSequenceNo,
      createdAt: reports[0].createdAt,
      outputFileComment: comment,
      minDate: dates[0],
      maxDate: today,
      dailyReports: reports,
    })
    dispatch({ type: SET_REPORT, report })
    return report
  })
