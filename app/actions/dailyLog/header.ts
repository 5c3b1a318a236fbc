import { isBefore } from 'app/core/time/instant'
import { findHeaderChanges, type TripHeader } from 'app/models/log/tripHeader'
import type { AsyncAction } from 'app/types'
import type { DailyLogUpdater } from './DailyLogUpdater'
import { updateDailyLogs } from './updateDailyLogs'

/**
 * Changes header fields. `fields` has the new values by their paths, such as "driver.firstName".
 */
export const editHeaderFields = (date: string, fields: Readonly<Record<string, unknown>>) =>
  updateDailyLogs(updater => updater.editHeaderFields(date, fields))

/**
 * Records the header fields that differ from the log. If one of them is locked, records nothing and
 * returns the path of that field.
 */
export const saveTripHeader = (date: string, header: TripHeader): AsyncAction<string | null> =>
  updateDailyLogs(updater => {
    const log = findLogToEdit(updater, date)
    const changes = findHeaderChanges(log, header)
    const locked = Object.keys(changes).find(path => log.isHeaderFieldLocked(path.split('.')[0]))
    if (locked) return locked
    updater.editHeaderFields(log.date, changes)
    return null
  })

/**
 * Returns the log that the driver means. If the phone has slept past midnight, this is the new
 * day's log, which doesn't exist yet.
 */
function findLogToEdit(updater: DailyLogUpdater, date: string) {
  const { today } = updater
  const now = Temporal.Now.instant()
  const isOver = today?.date === date && !isBefore(now, today.endTime)
  return isOver ? updater.getOrCreateDailyLogForTime(now) : updater.getDailyLogForDate(date)
}

/** Copies changes in the driver's profile or the carrier's data to today's log. */
export const syncUserProfile = (): AsyncAction =>
  updateDailyLogs(updater => {
    const { today } = updater
    const { user, carrier } = updater.state
    if (!user?.isLoggedIn || !carrier || !today) return
    // If the phone has slept past midnight, the log of the new day doesn't exist yet, and will
    // start with the current data. The day before may already be signed.
    if (!isBefore(Temporal.Now.instant(), today.endTime)) return
    updater.editHeaderFields(today.date, today.getHeaderFieldEditsFromUser(user, carrier))
  })
