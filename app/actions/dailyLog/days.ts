import { checkClockSync } from 'app/actions/app'
import { getLogger } from 'app/core/logging'
import { isBefore } from 'app/core/time/instant'
import { DailyLogMigrationTypes } from 'app/models/dailyLogConstants'
import { type DailyLog, DailyLogEvents } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { updateDailyLogs } from './updateDailyLogs'

const logger = getLogger('app.actions.dailyLog')

/** Begins the log of the current day, unless it is there already. */
export const maybeRotateDailyLog =
  (): AsyncAction =>
  async ({ dispatch }) => {
    await dispatch(checkClockSync())
    await dispatch(
      updateDailyLogs(updater => {
        const { today } = updater
        const now = Temporal.Now.instant()
        if (today && isBefore(now, today.startTime)) {
          // The clock was set back after midnight; it will get there again.
          logger.warn(`not rotating, today=${today.date} begins only at ${today.startTime}`)
          return
        }
        const date = updater.getDateForTime(now)
        if (date === today?.date) return
        logger.info(`rotating today from ${today?.date ?? null} to ${date}`)
        updater.createDailyLog(date)
      }),
    )
  }

export const maybeCreateDailyLog = (date: string): AsyncAction<DailyLog> =>
  updateDailyLogs(updater => updater.getOrCreateDailyLogForDate(date))

/** Gives logs of earlier releases the duty statuses before them. */
export const maybeMigrateDailyLogs = (): AsyncAction =>
  updateDailyLogs(updater => {
    const firstDate = updater.state.user?.minDailyLogSyncDate
    if (!firstDate) {
      logger.debug('no minDailyLogSyncDate')
      return
    }
    const log = updater.dailyLogs.find(({ date }) => date >= firstDate)
    if (!log) {
      logger.debug(`can't find dailyLog with date >= ${firstDate}`)
      return
    }
    if (log.initialDSHistory) return
    const migrationType = DailyLogMigrationTypes.INIT_DUTY_STATUS_HISTORY
    logger.debug(`performing migration ${migrationType}`)
    const { MigrateDailyLog } = DailyLogEvents
    const payload = new MigrateDailyLog.Payload({ migrationType })
    updater.addDailyLogEvent(new MigrateDailyLog({ date: log.date, payload }))
  })
