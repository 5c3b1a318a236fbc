import type { StorageOperation } from 'app/core/database'
import type { DailyLog } from 'app/models/ModelRegistry'
import { getMaxDailyLogSourceSequenceNo, saveDailyLog } from 'app/services/localStorage/dailyLogs'

/**
 * Stores a driver's logs where they are newer than the stored ones, and gives all of them with
 * their ids. Loading takes up only the events after the newest stored log, so all others must be
 * up to date with it.
 */
export function storeChangedLogs(
  userId: number,
  logs: readonly DailyLog[],
): StorageOperation<DailyLog[]> {
  return async tx => {
    const storedSequenceNo = await tx.dispatch(getMaxDailyLogSourceSequenceNo(userId))
    const stored: DailyLog[] = []
    for (const log of logs) {
      const isNewer = log.sourceSequenceNo > storedSequenceNo
      stored.push(isNewer ? await tx.dispatch(saveDailyLog(log)) : log)
    }
    return stored
  }
}
