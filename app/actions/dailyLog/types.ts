import { actionType } from 'app/core/store'
import type { AwaitedDays } from 'app/models/log/awaitedDays'
import type { DailyLog } from 'app/models/ModelRegistry'

export const SET_LOGS = actionType<{
  logs: readonly DailyLog[]
  /** Missing if they stay the same. */
  awaitedDays?: AwaitedDays
  /** Missing if the numbers continue as before. */
  lastSequenceNo?: number
}>('dailyLog/SET_LOGS')
export const VEHICLE_ADDED_FOR_CURRENT_SESSION = actionType<{ instanceId: string }>(
  'dailyLog/VEHICLE_ADDED_FOR_CURRENT_SESSION',
)
