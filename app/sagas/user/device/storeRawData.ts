import { SAVE_RECORD, saveRecords } from 'app/actions/device'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { actionChannel, delay, flush, putResolve, shield, take } from 'app/core/tasks'
import type { RawData } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { retryUntilStored } from '../retryUntilStored'

const logger = getLogger('app.sagas.user.device')

const batchSize = 11
/** How long to wait for more records, because they arrive in bursts. */
const burstMs = 1

/** Stores the records of the ELD modules in small batches. */
export function* storeRawData() {
  logger.debug('storeRawData: starting')
  const actions = yield* actionChannel(SAVE_RECORD)
  const waiting: RawData[] = []
  const storeNext: AsyncAction<boolean> = async ({ dispatch }) => {
    await dispatch(saveRecords(waiting.slice(0, batchSize)))
    waiting.splice(0, batchSize)
    return true
  }
  try {
    while (true) {
      waiting.push((yield* take(actions)).record)
      yield* delay(burstMs)
      for (const { record } of yield* flush(actions)) waiting.push(record)
      while (waiting.length > 0) {
        // Skip records that can never be stored, so they don't hold up the others.
        if (!(yield* retryUntilStored(storeNext))) waiting.splice(0, batchSize)
      }
    }
  } finally {
    yield* shield(function* storeRest() {
      for (const { record } of yield* flush(actions)) waiting.push(record)
      try {
        while (waiting.length > 0) yield* putResolve(storeNext)
      } catch (error) {
        // Don't rethrow, or the driver couldn't log out while the phone's storage is full. The
        // module still has the records that it stored itself.
        logger.error(`lost ${waiting.length} records, error=${describeError(error)}`)
      }
    })
    logger.debug('storeRawData: exiting')
  }
}
