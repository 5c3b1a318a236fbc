import { assert } from 'app/core/assert'
import type { DailyLog } from '../DailyLog'
import type { MigrateDailyLog } from '../DailyLogEvents'
import { DSHistory } from '../DSHistory'
import { DailyLogMigrationTypes } from '../dailyLogConstants'
import { changeLog, type DailyLogs } from './changes'

/**
 * Adds the history of earlier duty statuses to all logs from the event's date on. Removes the
 * violations of these logs, so they have to be calculated again.
 */
export function migrateDailyLog(logs: DailyLogs, event: MigrateDailyLog): DailyLogs {
  const { migrationType } = event.payload
  assert(
    migrationType === DailyLogMigrationTypes.INIT_DUTY_STATUS_HISTORY,
    `unsupported migrationType ${migrationType}`,
  )
  assert(logs.length > 0, 'cannot migrate without daily logs')
  let previous: DailyLog | undefined
  return logs.map(log => {
    const initialDSHistory =
      previous?.computeDSHistory() ?? DSHistory.initialize(log.startTime, log.carrier)
    previous = changeLog(log, event, { initialDSHistory, violations: [] })
    return log.date >= event.date ? previous : log
  })
}
