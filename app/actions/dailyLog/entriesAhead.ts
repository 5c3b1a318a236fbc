import { checkClockSync } from 'app/actions/app'
import { ENTRIES_WITHDRAWN } from 'app/actions/eld/types'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { describeStatusAt, endsEntry, findEntriesAhead } from 'app/models/log/dailyLogUtils'
import type { DailyLog } from 'app/models/ModelRegistry'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import type { AsyncAction, State } from 'app/types'
import { updateDailyLogs } from './updateDailyLogs'

const logger = getLogger('app.actions.dailyLog')

/** Else the clock may have been set since. */
const maxAgeMs = 10_000

/** If the phone's clock is right, what the driver has entered for a time far ahead was not meant so. */
export const withdrawEntriesAhead =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    if (getState().dailyLogs.all.every(log => findEntriesAhead(log).length === 0)) return
    if (!(await dispatch(checkClockSync({ maxAgeMs })))) return
    await dispatch(
      updateDailyLogs(async updater => {
        const { dailyLogs, tx, userId } = updater
        const key = `withdrawnEntries:${userId!}` as const
        const earlier = (await tx.dispatch(getAppState(key))) ?? []
        await tx.dispatch(setAppState(key, [...earlier, ...dailyLogs.flatMap(describeEntries)]))
        for (const log of dailyLogs)
          for (const { sequenceNo } of findEntriesAhead(log))
            updater.deleteEldEvent(log.date, sequenceNo!)
        updater.addSuccessAction({ type: ENTRIES_WITHDRAWN })
      }),
    )
  }

const describeEntries = (log: DailyLog) =>
  findEntriesAhead(log)
    .filter(endsEntry)
    .map(({ eventDateTime }) => describeStatusAt(log, eventDateTime))

/** For the driver, who has to enter them again. Empty when there are none. */
export const describeWithdrawnEntries =
  ({ userId }: State['dailyLogs']): AsyncAction<string> =>
  async ({ db }) => {
    if (userId === null) return ''
    try {
      const entries = (await db.dispatch(getAppState(`withdrawnEntries:${userId}`))) ?? []
      return entries
        .map(
          entry =>
            `${entry} was entered while your phone's clock was wrong. Please enter it again at its right time.`,
        )
        .join('\n\n')
    } catch (error) {
      logger.error(`failed to find the withdrawn entries, error=${describeError(error)}`)
      return ''
    }
  }

/** The driver has read of them. On a full phone they stay stored, and are told again after a restart. */
export const forgetWithdrawnEntries =
  (): AsyncAction =>
  async ({ db, getState }) => {
    try {
      await db.dispatch(setAppState(`withdrawnEntries:${getState().dailyLogs.userId!}`, null))
    } catch (error) {
      logger.warn(`failed to forget the withdrawn entries, error=${describeError(error)}`)
    }
  }
