import { SET_LOGS } from 'app/actions/dailyLog/types'
import { assert } from 'app/core/assert'
import { on } from 'app/core/store'
import type { DailyLog } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

export interface DailyLogsState {
  userId: number | null
  /** The newest log, which need not be of the current day. */
  today: DailyLog | null
  byDate: Readonly<Record<string, DailyLog>>
  /** Oldest first. */
  all: readonly DailyLog[]
  maxEldSequenceNo: number
  maxSequenceNo: number
  /** The days whose log here is only what was left of a damaged one; see `readDailyLogs`. */
  lostDates: readonly string[]
}

const initialState: DailyLogsState = {
  userId: null,
  today: null,
  byDate: {},
  all: [],
  maxEldSequenceNo: 0,
  maxSequenceNo: 0,
  lostDates: [],
}

export const dailyLogsReducer = createDriverReducer<DailyLogsState>(
  [
    on(SET_LOGS, ({ lostDates }, action) => ({
      ...describeLogs(action.logs),
      lostDates: action.lostDates ?? lostDates,
    })),
  ],
  initialState,
)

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
    maxEldSequenceNo: Math.max(0, ...all.map(log => log.maxEldSequenceNo)),
    maxSequenceNo: Math.max(0, ...all.map(log => log.sourceSequenceNo)),
  }
}
