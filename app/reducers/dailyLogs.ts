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
}

export const dailyLogsReducer = createDriverReducer<DailyLogsState>(
  {},
  { userId: null, today: null, byDate: {}, all: [], maxEldSequenceNo: 0, maxSequenceNo: 0 },
)
