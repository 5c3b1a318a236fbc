import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import type { AwaitedDays } from 'app/models/log/awaitedDays'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { type Carrier, DailyLog, type User } from 'app/models/ModelRegistry'
import { getAppState } from 'app/services/localStorage/appState'
import {
  awaitAllLogs,
  findLastDailyLogs,
  getDailyLogEventsSinceSequenceNo,
  getLastSequenceNo,
} from 'app/services/localStorage/dailyLogs'
import { readPart } from 'app/services/localStorage/damagedRows'
import { deleteModels } from 'app/services/localStorage/queries'
import { updateModel } from 'app/services/localStorage/records'
import { createInitLog, replayEvents, reserveEldNumbers } from './replayEvents'

export interface StoredLogs {
  logs: DailyLogs
  awaitedDays: AwaitedDays
  /**
   * The last number that was given to an event, even if no log has it. New events get higher ones.
   */
  lastSequenceNo: number
}

const logger = getLogger('app.actions.dailyLog')

/**
 * Returns the driver's stored logs with the events that came after them. If something is damaged,
 * the phone waits for the backend's logs, and shows what is readable in the meantime.
 */
export const readDailyLogs =
  (user: User, carrier: Carrier): StorageOperation<StoredLogs> =>
  async tx => {
    const userId = user.id!
    const stored = await tx.dispatch(findLastDailyLogs(userId, MaxDaysToSync).withDamaged())
    for (const id of stored.damagedIds) await tx.dispatch(keepReadablePart(id))
    const isDamaged = stored.damagedIds.length > 0
    const storedLogs = isDamaged
      ? await tx.dispatch(findLastDailyLogs(userId, MaxDaysToSync))
      : stored.records
    const logs = storedLogs.toReversed()
    const storedSequenceNo = DailyLog.getMaxSequenceNo(logs)
    logger.debug(`loaded daily logs with maxSequenceNo=${storedSequenceNo}`)

    const newEvents = getDailyLogEventsSinceSequenceNo(userId, storedSequenceNo)
    const { records: events, damagedIds } = await tx.dispatch(newEvents.withDamaged())
    if (isDamaged || damagedIds.length > 0) await tx.dispatch(awaitAllLogs(userId))
    const awaited = await tx.dispatch(getAppState(`awaitedLogs:${userId}`))
    const lastSequenceNo = await tx.dispatch(getLastSequenceNo(userId))
    if (!awaited || awaited.dates)
      return { logs: replayEvents(logs, events), awaitedDays: awaited?.dates ?? [], lastSequenceNo }

    // An event's day may have lost its log.
    const current = replayEvents(logs, events, date => createInitLog(date, user, carrier))
    return {
      // The backend's logs may already use the next ELD numbers. These are never higher than the
      // numbers of the log events.
      logs: reserveEldNumbers(current, lastSequenceNo),
      awaitedDays: 'all',
      lastSequenceNo,
    }
  }

function keepReadablePart(id: number): StorageOperation<void> {
  return async tx => {
    const part = await tx.dispatch(readPart(DailyLog, id))
    if (part) await tx.dispatch(updateModel(part))
    else await tx.dispatch(deleteModels(DailyLog).filter('id = @id', [id]))
  }
}
