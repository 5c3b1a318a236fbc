import type { StorageOperation } from 'app/core/database'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { LogDate } from 'app/models/log/LogDate'
import { Carrier, User } from 'app/models/ModelRegistry'
import { getLastDailyLogFields, saveIncompleteDailyLog } from 'app/services/localStorage/dailyLogs'
import { findModels } from 'app/services/localStorage/queries'
import { getModel } from 'app/services/localStorage/records'

/**
 * After damage, when rows may be lost without a trace: any day without a log may have had one. Begun
 * anew, it would replace the back-end's.
 */
export const reserveMissingLogs: StorageOperation<void> = async tx => {
  for (const { id, carrierId } of await tx.dispatch(findModels(User))) {
    const userId = id!
    const carrier = carrierId && (await tx.dispatch(getModel(Carrier, carrierId)))
    if (!carrier) continue
    const rows = await tx.dispatch(getLastDailyLogFields(userId, undefined, 'date'))
    const latest = LogDate.latest(MaxDaysToSync, carrier)
    // A clock that was ahead may have begun the next one.
    const days = [LogDate.offset(latest[0], 1), ...latest]
    const missing = days.filter(date => !rows.some(row => row.date === date))
    for (const date of missing) await tx.dispatch(saveIncompleteDailyLog(userId, date))
  }
}
