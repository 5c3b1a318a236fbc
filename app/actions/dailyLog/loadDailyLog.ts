import { assert } from 'app/core/assert'
import type { AsyncAction } from 'app/types'
import { readDailyLogs } from './readDailyLogs'
import { setLogs } from './storeActions'

/** Loads the driver's logs into the store. */
export const loadDailyLog =
  (): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const { carrier, user } = getState()
    assert(carrier && user, 'user or carrier missing')
    // The next transaction starts from the logs in the store, so `onSuccess` runs before it.
    await db.dispatch(readDailyLogs(user, carrier), {
      onSuccess: async ({ logs, awaitedDays, lastSequenceNo }) =>
        dispatch(setLogs(logs, awaitedDays, lastSequenceNo)),
    })
  }
