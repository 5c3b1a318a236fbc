/*
 * Swaps the logs of the current driver for generated ones, both in the database and in the store.
 * After a last sync of the old logs, one storage operation deletes, generates and reads back. The
 * store, the change requests and the connected vehicle follow, and an upload ends it. The steps
 * build on each other, so their order matters.
 */
import { withBusyFlag } from 'app/actions/busy'
import { loadChangeRequests } from 'app/actions/changeRequests/storedRequests'
import {
  addCurrentVehicle,
  maybeRotateDailyLog,
  readDailyLogs,
  setLogs,
} from 'app/actions/dailyLog'
import { forceSync, lazySync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { isBefore } from 'app/core/time/instant'
import { LogDate } from 'app/models/log/LogDate'
import type { Carrier, DailyLog, User } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import {
  deleteAllChangeRequests,
  saveChangeRequest,
} from 'app/services/localStorage/changeRequests'
import {
  deleteDailyLogsAndEventsModifiedSinceSequenceNo,
  saveDailyLogEvent,
} from 'app/services/localStorage/dailyLogs'
import { createContext } from './DummyLogBuilder'
import { day1, day2, day3, day4, day5 } from './dummyDays'

const logger = getLogger('app.actions.debug')

/**
 * Oldest first: the position decides the date.
 */
const days = [day1, day2, day3, day4, day5]

/** Replaces the driver's logs with five prepared days, the last of which is today. */
export const loadDummyLogHistory = () =>
  withBusyFlag('LOADING DUMMY LOG HISTORY', async ({ db, dispatch, getState }) => {
    const { carrier, user } = getState()
    assert(carrier && user, 'user or carrier missing')
    logger.debug(`loading canned data for user=${user.id}`)
    // An upload that is still running would save the old logs again when it ends.
    await dispatch(forceSync()).catch(error => {
      // A failure, for instance without a network, doesn't stop the load, because the old logs are
      // deleted anyway.
      logger.debug(`the old logs are not synchronised, error=${describeError(error)}`)
    })

    const replaceLogs: StorageOperation<readonly DailyLog[]> = async tx => {
      logger.debug(`destroying log history for user=${user.id}`)
      await tx.dispatch(deleteDailyLogsAndEventsModifiedSinceSequenceNo(user.id!, 0))
      await tx.dispatch(deleteAllChangeRequests(user.id!))
      // The backend doesn't accept a number twice.
      await tx.dispatch(saveDays(user, carrier, getState().dailyLogs.maxSequenceNo))
      // saveDays returns nothing, so the logs are read back as they were stored.
      const { logs } = await tx.dispatch(readDailyLogs(user, carrier))
      return logs
    }
    // Do this before the next transaction, which starts with the logs in the store.
    await db.dispatch(replaceLogs, { onSuccess: async logs => dispatch(setLogs(logs, [])) })

    await dispatch(maybeRotateDailyLog())
    await dispatch(loadChangeRequests())
    // Read again, because the state from the start still has the old logs.
    const state = getState()
    // The generated days know nothing of the real vehicle, so it has to be added for later status
    // changes.
    if (state.vehicle?.id && state.device.connectedTo) await dispatch(addCurrentVehicle(state))
    // Not awaited, so the upload doesn't keep this action waiting.
    dispatch(lazySync([SyncResources.UPLOAD_DAILY_LOGS]))
  })

function saveDays(user: User, carrier: Carrier, sequenceNo: number): StorageOperation<void> {
  // Taken once, so that the date and the filter below agree even if a new day begins while saving.
  const now = Temporal.Now.instant()
  const today = LogDate.at(now, carrier)
  // Shared by the five days, so that sequence numbers continue from the old maximum instead of
  // starting over each day.
  const context = createContext(sequenceNo)
  return async tx => {
    for (const [index, createDay] of days.entries()) {
      // Offsets run from 0 + 1 - 5 = -4 for day1 to 4 + 1 - 5 = 0 for day5.
      const date = LogDate.offset(today, index + 1 - days.length)
      logger.debug(`generating data for date=${date}`)
      const { changeRequests, dailyLogEvents } = createDay(user, carrier, date, context)
      // At 10:00, day5 is saved up to its 07:30 event and the rest of its script is dropped.
      // Change requests aren't filtered.
      for (const event of dailyLogEvents.filter(({ createdAt }) => isBefore(createdAt!, now))) {
        logger.debug(`saving event type=${event.type}, sequenceNo=${event.sequenceNo}`)
        await tx.dispatch(saveDailyLogEvent(event))
      }
      for (const request of changeRequests) {
        const { sourceSequenceNo, type } = request
        logger.debug(`saving change request type=${type}, sourceSequenceNo=${sourceSequenceNo}`)
        await tx.dispatch(saveChangeRequest(request))
      }
    }
  }
}
