/*
 * Holds one driver's daily logs with the values derived from them. `SET_LOGS` brings the complete
 * list, and `describeLogs` derives the fields afresh from it. `awaitedDays` and `maxSequenceNo`
 * can't come from the logs alone, so their earlier values are used when the action has no new
 * ones.
 */
import { SET_LOGS } from 'app/actions/dailyLog/types'
import { assert } from 'app/core/assert'
import { on } from 'app/core/store'
import type { AwaitedDays } from 'app/models/log/awaitedDays'
import { DailyLog } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

export interface DailyLogsState {
  userId: number | null
  /** The newest log, which isn't always the current day's. */
  today: DailyLog | null
  byDate: Readonly<Record<string, DailyLog>>
  /** Oldest first. */
  all: readonly DailyLog[]
  maxEldSequenceNo: number
  /** The highest event number that was assigned or reserved. It may not appear in any log. */
  maxSequenceNo: number
  awaitedDays: AwaitedDays
}

const initialState: DailyLogsState = {
  userId: null,
  today: null,
  byDate: {},
  all: [],
  maxEldSequenceNo: 0,
  maxSequenceNo: 0,
  awaitedDays: [],
}

export const dailyLogsReducer = createDriverReducer<DailyLogsState>(
  [
    on(SET_LOGS, ({ awaitedDays, maxSequenceNo }, action) => ({
      ...describeLogs(action.logs),
      awaitedDays: action.awaitedDays ?? awaitedDays,
      maxSequenceNo: DailyLog.getMaxSequenceNo(action.logs, action.lastSequenceNo ?? maxSequenceNo),
    })),
  ],
  initialState,
)

/**
 * Needs the logs oldest first, because the last one becomes `today`. The asserts reject a log
 * without a user and a mix of users. An empty list passes, and gives null for `userId` and
 * `today`. If two logs had the same date, `byDate` would keep the later one.
 */
function describeLogs(all: readonly DailyLog[]) {
  const userId = all[0]?.userId ?? null
  for (const log of all) {
    assert(log.userId !== null, `detected dailyLog=${log.date} without a userId`)
    assert(
      log.userId === userId,
      `detected daily logs for different users ${userId} != ${log.userId}`,
    )
  }
  return {
    userId,
    today: all.at(-1) ?? null,
    byDate: Object.fromEntries(all.map(log => [log.date, log])),
    all,
    maxEldSequenceNo: DailyLog.getMaxEldSequenceNo(all),
  }
}
