import type { StorageOperation } from 'app/core/database'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { LogDate } from 'app/models/log/LogDate'
import { Carrier, User } from 'app/models/ModelRegistry'
import {
  getDailyLogEventsSinceSequenceNo,
  getLastDailyLogFields,
  getLastSequenceNo,
  getMaxDailyLogSourceSequenceNo,
  saveIncompleteDailyLog,
} from 'app/services/localStorage/dailyLogs'
import { findModels } from 'app/services/localStorage/queries'
import { getModel } from 'app/services/localStorage/records'

/**
 * After damage: where events are missing after the stored logs, any day without a log may have had
 * one. Begun anew, it would replace the back-end's.
 */
export const reserveMissingLogs: StorageOperation<void> = async tx => {
  for (const { id, carrierId } of await tx.dispatch(findModels(User))) {
    const userId = id!
    const storedSequenceNo = await tx.dispatch(getMaxDailyLogSourceSequenceNo(userId))
    const newEvents = getDailyLogEventsSinceSequenceNo(userId, storedSequenceNo)
    const { length } = await tx.dispatch(newEvents.onlyFields('date'))
    const carrier = carrierId && (await tx.dispatch(getModel(Carrier, carrierId)))
    const lastSequenceNo = await tx.dispatch(getLastSequenceNo(userId))
    if (!carrier || storedSequenceNo + length >= lastSequenceNo) continue
    const rows = await tx.dispatch(getLastDailyLogFields(userId, MaxDaysToSync, 'date'))
    const latest = LogDate.latest(MaxDaysToSync, carrier)
    const missing = latest.filter(date => !rows.some(row => row.date === date))
    for (const date of missing) await tx.dispatch(saveIncompleteDailyLog(userId, date))
  }
}
