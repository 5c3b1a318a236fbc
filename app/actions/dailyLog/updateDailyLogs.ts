import { lazySync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { SyncResources } from 'app/models/syncResources'
import type { ActionContext, AsyncAction, FunctionAction, State } from 'app/types'
import { DailyLogUpdater } from './DailyLogUpdater'
import { setLogs } from './storeActions'

const logger = getLogger('app.actions.dailyLog')

/**
 * Changes a driver's logs. Always use this function for that. Everything that `update` does is
 * committed together or not at all, and the store changes afterward. `update` may only wait for
 * `updater.tx`, because all other transactions are waiting for it.
 */
export const updateDailyLogs =
  <T>(update: (updater: DailyLogUpdater) => T | Promise<T>): AsyncAction<T> =>
  async context => {
    let updater: DailyLogUpdater
    return context.db.dispatch(
      async tx => {
        const state = context.getState()
        logger.debug(`updating daily logs from seqno=${state.dailyLogs.maxSequenceNo}`)
        updater = new DailyLogUpdater(tx, state)
        const result = await update(updater)
        await updater.save()
        return result
      },
      // The next transaction numbers its events based on what this puts into the store.
      { onSuccess: async () => publish(updater, context) },
    )
  }

function publish(updater: DailyLogUpdater, { dispatch, getState }: ActionContext) {
  // If the driver has logged out in the meantime, the rows are loaded at the next login.
  if (getState().user?.id !== updater.userId) return
  if (updater.dailyLogs !== updater.initialDailyLogs) {
    dispatch(setLogs(updater.dailyLogs))
    dispatch(lazySync([SyncResources.UPLOAD_DAILY_LOGS]))
    checkNumbers(updater, getState().dailyLogs)
  }
  for (const action of updater.successActions) {
    const result = dispatch(action as FunctionAction<unknown>)
    Promise.resolve(result).catch(error => {
      logger.error(`action after a daily log update failed, error=${describeError(error)}`)
    })
  }
}

function checkNumbers(updater: DailyLogUpdater, dailyLogs: State['dailyLogs']) {
  for (const name of ['maxSequenceNo', 'maxEldSequenceNo'] as const) {
    assert(
      updater[name] === dailyLogs[name],
      `expected ${name}=${updater[name]}, but found sequenceNo=${dailyLogs[name]}, numEvents=${updater.newEvents.length}`,
    )
  }
}
