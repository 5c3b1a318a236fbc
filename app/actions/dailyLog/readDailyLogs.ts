import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import { EventTypes, MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { getMaxEldSequenceNo } from 'app/models/log/dailyLogReducer/initLog'
import { DailyLog } from 'app/models/ModelRegistry'
import { getAppState } from 'app/services/localStorage/appState'
import {
  getDailyLogEventsSinceSequenceNo,
  getLastDailyLogFields,
  getLastDailyLogs,
} from 'app/services/localStorage/dailyLogs'
import { replayEvents, reserveNumbers } from './replayEvents'
import { restoreLogs } from './restoreLogs'

export interface StoredLogs {
  logs: DailyLogs
  /**
   * The days of damaged logs that could not be made again. What stands in for them is for the driver
   * to see; the back-end may have the whole log, and must keep it.
   */
  lostDates: readonly string[]
}

const logger = getLogger('app.actions.dailyLog')

/**
 * A driver's logs as stored, with the events that came after them. What is damaged is reported and
 * left out: an officer may be waiting for the rest. The numbers it had stay taken.
 */
export const readDailyLogs =
  (userId: number): StorageOperation<StoredLogs> =>
  async tx => {
    const readable = await tx.dispatch(getLastDailyLogs(userId, MaxDaysToSync))
    const rows = await tx.dispatch(getLastDailyLogFields(userId, MaxDaysToSync, 'id', 'date'))
    const damaged = rows.filter(({ id }) => !readable.some(log => log.id === id)).reverse()
    const stored =
      damaged.length > 0
        ? await tx.dispatch(restoreLogs(userId, readable, damaged))
        : describeLogs(readable)
    const { lostDates, storedSequenceNo } = stored
    logger.debug(`loaded daily logs with maxSequenceNo=${storedSequenceNo}`)
    const newEvents = getDailyLogEventsSinceSequenceNo(userId, storedSequenceNo)
    const logs = replayEvents(stored.logs, await tx.dispatch(newEvents))

    const uploadedSequenceNo = (await tx.dispatch(getAppState(`dailyLogsSync:${userId}`))) ?? 0
    // Also those of events that can't be read.
    const numbers = await tx.dispatch(newEvents.onlyFields('sequenceNo', 'type'))
    const eldNumbers = numbers.filter(({ type }) => type === EventTypes.ADD_ELD_EVENT)
    const lastSequenceNo = Math.max(
      stored.sequenceNo,
      uploadedSequenceNo,
      numbers.at(-1)?.sequenceNo ?? 0,
    )
    const lastEldSequenceNo = stored.eldSequenceNo + eldNumbers.length
    return { logs: reserveNumbers(logs, lastSequenceNo, lastEldSequenceNo), lostDates }
  }

function describeLogs(logs: DailyLogs) {
  const sequenceNo = DailyLog.getMaxSequenceNo(logs)
  const eldSequenceNo = getMaxEldSequenceNo(logs)
  return { logs, lostDates: [], storedSequenceNo: sequenceNo, sequenceNo, eldSequenceNo }
}
