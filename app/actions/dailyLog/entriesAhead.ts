import { checkClockSync } from 'app/actions/app'
import { ENTRIES_WITHDRAWN } from 'app/actions/eld/types'
import { describeStatusAt, endsEntry, findEntriesAhead } from 'app/models/log/dailyLogUtils'
import type { DailyLog } from 'app/models/ModelRegistry'
import { addToAppState } from 'app/services/localStorage/appState'
import type { AsyncAction } from 'app/types'
import { updateDailyLogs } from './updateDailyLogs'

/**
 * How old a comparison of clocks may be. The phone's clock may have been changed since an older
 * one.
 */
const maxAgeMs = 10_000

/**
 * Withdraws entries that the driver made for a time far ahead while the phone's clock was wrong.
 * Does nothing unless the clock is known to be right now.
 */
export const withdrawEntriesAhead =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    if (getState().dailyLogs.all.every(log => findEntriesAhead(log).length === 0)) return
    if (!(await dispatch(checkClockSync({ maxAgeMs })))) return
    await dispatch(
      updateDailyLogs(async updater => {
        const { dailyLogs, tx, userId } = updater
        const entries = dailyLogs.flatMap(describeEntries)
        await tx.dispatch(addToAppState(`withdrawnEntries:${userId!}`, entries))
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
