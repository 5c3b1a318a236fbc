import { setLogs } from 'app/actions/dailyLog'
import type { StorageOperation } from 'app/core/database'
import type { DailyLog, DailyLogEvent } from 'app/models/ModelRegistry'
import { setAppState } from 'app/services/localStorage/appState'
import { markDailyLogEventsSent, saveChangedDailyLogs } from 'app/services/localStorage/dailyLogs'
import type { AsyncAction } from 'app/types'

/**
 * Records that the backend has these events, of which `sentNo` is the last one. Also stores the
 * logs, so that the next start doesn't have to replay the events.
 */
export const markLogsSent =
  (events: readonly DailyLogEvent[], sentNo: number, logs: readonly DailyLog[]): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const userId = getState().user!.id!
    const save: StorageOperation<readonly DailyLog[]> = async tx => {
      await tx.dispatch(setAppState(`dailyLogsSync:${userId}`, sentNo))
      await tx.dispatch(markDailyLogEventsSent(events))
      return tx.dispatch(saveChangedDailyLogs(userId, logs))
    }
    // Without its new ID, a log would be inserted again the next time.
    const noteIds = async (stored: readonly DailyLog[]) => {
      const ids = new Map(stored.map(log => [log.date, log.id]))
      const { all } = getState().dailyLogs
      const noted = all.map(log =>
        log.userId === userId ? log.clone({ id: log.id ?? ids.get(log.date) }) : log,
      )
      if (noted.some((log, index) => log !== all[index])) dispatch(setLogs(noted))
    }
    await db.dispatch(save, { onSuccess: noteIds })
  }
