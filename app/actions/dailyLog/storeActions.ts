import type { AwaitedDays } from 'app/models/log/awaitedDays'
import type { DailyLog } from 'app/models/ModelRegistry'
import { SET_LOGS, VEHICLE_ADDED_FOR_CURRENT_SESSION } from './types'

export const setLogs = (
  logs: readonly DailyLog[],
  awaitedDays?: AwaitedDays,
  lastSequenceNo?: number,
) => ({
  type: SET_LOGS,
  logs,
  awaitedDays,
  lastSequenceNo,
})

/** Notes that today's log has an entry for the vehicle of the current ELD session. */
export const vehicleAddedForCurrentSession = (instanceId: string) => ({
  type: VEHICLE_ADDED_FOR_CURRENT_SESSION,
  instanceId,
})
