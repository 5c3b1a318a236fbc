import { isBefore } from 'app/core/time/instant'
import { findHeaderChanges, type TripHeader } from 'app/models/log/tripHeader'
import type { AsyncAction } from 'app/types'
import type { DailyLogUpdater } from './DailyLogUpdater'
import { updateDailyLogs } from './updateDailyLogs'

/** Takes the new values by their paths, such as "driver.firstName". */
export const editHeaderFields = (date: string, fields: Readonly<Record<string, unknown>>) =>
  updateDailyLogs(updater => updater.editHeaderFields(date, fields))

/**
 * Records what the log's header lacks of it. While one of its fields is locked nothing is recorded,
 * and the result is that field's path.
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

/** A phone that slept over midnight has yet to begin the day which its driver means by today. */
function findLogToEdit(updater: DailyLogUpdater, date: string) {
  const { today } = updater
  const now = Temporal.Now.instant()
  const isOver = today?.date === date && !isBefore(now, today.endTime)
  return isOver ? updater.getOrCreateDailyLogForTime(now) : updater.getDailyLogForDate(date)
}

/** Takes what has changed in the driver's profile or the carrier's data over into today's log. */
export const syncUserProfile = (): AsyncAction =>
  updateDailyLogs(updater => {
    const { today } = updater
    const { user, carrier } = updater.state
    if (!user?.isLoggedIn || !carrier || !today) return
    // A phone that slept over midnight has yet to begin the day, which will take over all of it. The
    // day before may be signed.
    if (!isBefore(Temporal.Now.instant(), today.endTime)) return
    updater.editHeaderFields(today.date, today.getHeaderFieldEditsFromUser(user, carrier))
  })
