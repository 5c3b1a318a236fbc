import type { DailyLog } from '../DailyLog'
import { MaxEditableDays } from '../dailyLogConstants'
import { LogDate } from '../LogDate'

/** Returns the first date that the driver can still edit. `logs` are all logs, oldest first. */
export const getFirstEditableDate = (logs: readonly DailyLog[]) =>
  LogDate.offset(logs[logs.length - 1].date, -MaxEditableDays)

export function getEditableLogs(logs: readonly DailyLog[]) {
  const firstDate = getFirstEditableDate(logs)
  return logs.filter(log => log.date >= firstDate)
}
