/*
 * Replays each user's stored events on top of the saved logs, through the same reducer that builds
 * logs. The first event that makes the reducer throw marks the end of the usable ones: it and its
 * successors are deleted. The replayed logs themselves are discarded.
 */
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { type DailyLogs, dailyLogReducer } from 'app/models/log/dailyLogReducer'
import { DailyLog, User } from 'app/models/ModelRegistry'
import {
  deleteDailyLogEventsSinceSequenceNo,
  getDailyLogEventsSinceSequenceNo,
  getLastDailyLogs,
} from 'app/services/localStorage/dailyLogs'
import { findModels } from 'app/services/localStorage/queries'
import type { Services } from 'app/types'

const logger = getLogger('app.fixers.trimUnappliableDailyLogEvents')

/** Deletes events that don't fit the saved logs. Early releases could leave them behind. */
export async function trimUnappliableDailyLogEvents({ db }: Pick<Services, 'db'>) {
  const users = await db.dispatch(findModels(User))
  logger.debug(`found ${users.length} users`)
  for (const user of users) await trimEvents(db, user.id!)
}

async function trimEvents(db: Services['db'], userId: number) {
  let logs: DailyLogs = await db.dispatch(getLastDailyLogs(userId, 15))
  const savedSequenceNo = DailyLog.getMaxSequenceNo(logs)
  const events = await db.dispatch(getDailyLogEventsSinceSequenceNo(userId, savedSequenceNo))
  let appliedCount = 0
  try {
    for (const event of events) {
      logs = dailyLogReducer(logs, event)
      // Counted after the reducer returns, so on an error this is the index of the event that
      // failed.
      appliedCount++
    }
  } catch (error) {
    // If the saved logs reach 7 and event 9 of 8, 9 and 10 fails, this is 8, and 9 and 10 are
    // deleted. If 8 fails, there is no applied event, and 7 is used.
    const lastSequenceNo = events[appliedCount - 1]?.sequenceNo ?? savedSequenceNo
    const { name, message } = toError(error)
    logger.warn(
      `removing ${events.length - appliedCount} daily log events that do not match the saved daily logs, user=${userId}, totalEvents=${events.length}, maxSourceSequenceNo=${lastSequenceNo}, error.name=${name} error.message=${message}`,
    )
    await db.dispatch(deleteDailyLogEventsSinceSequenceNo(userId, lastSequenceNo))
  }
}
