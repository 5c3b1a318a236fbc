import { checkClockSync } from 'app/actions/app'
import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { isBefore } from 'app/core/time/instant'
import { DailyLogMigrationTypes } from 'app/models/log/dailyLogConstants'
import { followLog } from 'app/models/log/dailyLogReducer/carryForward'
import { type DailyLog, DailyLogEvents } from 'app/models/ModelRegistry'
import { saveChangedDailyLogs } from 'app/services/localStorage/dailyLogs'
import type { AsyncAction } from 'app/types'
import type { DailyLogUpdater } from './DailyLogUpdater'
import { withdrawEntriesAhead } from './entriesAhead'
import { setLogs } from './storeActions'
import { updateDailyLogs } from './updateDailyLogs'

const logger = getLogger('app.actions.dailyLog')

/** Starts the log of the current day, unless it already exists. */
export const maybeRotateDailyLog =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    if (await dispatch(checkClockSync())) await dispatch(withdrawEntriesAhead())
    const hasBegun = await dispatch(
      updateDailyLogs(updater => {
        const { today } = updater
        const now = Temporal.Now.instant()
        if (today && isBefore(now, today.startTime)) {
          // The clock was set back after midnight, and will pass midnight again.
          logger.warn(`not rotating, today=${today.date} begins only at ${today.startTime}`)
          return false
        }
        const date = updater.getDateForTime(now)
        if (updater.findDailyLogForDate(date)) return false
        logger.info(`rotating today from ${today?.date ?? null} to ${date}`)
        updater.createDailyLog(date)
        return true
      }),
    )
    if (hasBegun && getState().user?.isELogging) await dispatch(storeDailyLogs())
  }

/**
 * Stores the logs as they are. For drivers with a backend account, the sync does this. For the
 * others, each start would otherwise have to apply every event since the first one.
 */
const storeDailyLogs =
  (): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const save: StorageOperation<readonly DailyLog[]> = tx => {
      const { all, userId } = getState().dailyLogs
      return tx.dispatch(saveChangedDailyLogs(userId!, all))
    }
    const noteIds = async (logs: readonly DailyLog[]) => {
      if (getState().dailyLogs.userId === logs[0].userId) dispatch(setLogs(logs))
    }
    try {
      await db.dispatch(save, { onSuccess: noteIds })
    } catch (error) {
      // Nothing is lost, because the events are stored and the next start applies them.
      logger.error(`failed to store the daily logs, error=${describeError(error)}`)
    }
  }

export const maybeCreateDailyLog = (date: string): AsyncAction<DailyLog> =>
  updateDailyLogs(updater => updater.getOrCreateDailyLogForDate(date))

/** Adds the history of earlier duty statuses to logs from releases that didn't store it. */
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
    if (!log.initialDSHistory) renewHistories(updater, log.date)
  })

/** Recalculates the history of earlier duty statuses that each log holds, from this date on. */
export function renewHistories(updater: DailyLogUpdater, date: string) {
  const migrationType = DailyLogMigrationTypes.INIT_DUTY_STATUS_HISTORY
  logger.debug(`performing migration ${migrationType}`)
  const { MigrateDailyLog } = DailyLogEvents
  const payload = new MigrateDailyLog.Payload({ migrationType })
  updater.addDailyLogEvent(new MigrateDailyLog({ date, payload }))
}

/**
 * Updates the logs after awaited days have arrived. Later days were recorded without them, so their
 * logs now start with the statuses in which the previous day ends. A new event makes sure that they
 * are uploaded.
 */
export function followArrivedDays(
  updater: DailyLogUpdater,
  arrived: readonly string[],
  awaited: readonly string[],
) {
  const first = updater.dailyLogs.find(({ date }) => arrived.includes(date))
  if (!first) return
  const logs = [...updater.dailyLogs]
  for (const [index, log] of logs.entries()) {
    const previous = logs[index - 1]
    if (!previous || log.date < first.date) continue
    const isPreviousKnown = !awaited.some(date => previous.date <= date && date < log.date)
    if (isPreviousKnown) logs[index] = followLog(log, previous)
  }
  updater.dailyLogs = logs
  renewHistories(updater, first.date)
}
