import { actionType } from 'app/core/store'
import type { DailyLog } from 'app/models/ModelRegistry'

export const SET_LOGS = actionType<{
  logs: readonly DailyLog[]
  /** Left out where they stay the same. */
  incompleteDates?: readonly string[]
  /** Left out where numbers go on as before. */
  lastSequenceNo?: number
}>('dailyLog/SET_LOGS')
export const VEHICLE_ADDED_FOR_CURRENT_SESSION = actionType<{ instanceId: string }>(
  'dailyLog/VEHICLE_ADDED_FOR_CURRENT_SESSION',
)
