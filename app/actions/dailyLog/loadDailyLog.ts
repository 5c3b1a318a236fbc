import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import { MaxDaysToSync } from 'app/models/dailyLogConstants'
import { dailyLogReducer } from 'app/models/dailyLogReducer'
import { DailyLog, type DailyLogEvent } from 'app/models/ModelRegistry'
import {
  getDailyLogEventsSinceSequenceNo,
  getLastDailyLogs,
} from 'app/services/localStorage/dailyLogs'
import type { AsyncAction } from 'app/types'
import { setLogs } from './storeActions'

const logger = getLogger('app.actions.dailyLog')

/** Brings the driver's logs into the store. */
export const loadDailyLog =
  (): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const { carrier, user } = getState()
    assert(carrier && user, 'user or carrier missing')
    // Before the next transaction, which starts from the logs in the store.
    await db.dispatch(readDailyLogs(user.id!), { onSuccess: async logs => dispatch(setLogs(logs)) })
  }

/** The logs as stored, with the events that came after them. */
export const readDailyLogs =
  (userId: number): StorageOperation<readonly DailyLog[]> =>
  async tx => {
    const logs = await tx.dispatch(getLastDailyLogs(userId, MaxDaysToSync))
    const maxSequenceNo = DailyLog.getMaxSequenceNo(logs)
    logger.debug(`loaded daily logs with maxSequenceNo=${maxSequenceNo}`)
    const events = await tx.dispatch(getDailyLogEventsSinceSequenceNo(userId, maxSequenceNo))
    return events.length > 0 ? applyEvents(logs, events) : logs
  }

function applyEvents(logs: readonly DailyLog[], events: readonly DailyLogEvent[]) {
  logger.debug(`applying ${events.length} pending events:`)
  for (const { sequenceNo, type, date } of events) {
    logger.debug(`  ${sequenceNo}, ${type}, ${date}`)
  }
  const result = events.reduce(dailyLogReducer, logs)
  logger.debug(`applied extra events, maxSequenceNo=${DailyLog.getMaxSequenceNo(result)}`)
  return result
}
