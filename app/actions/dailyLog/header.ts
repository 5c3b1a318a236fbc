import type { AsyncAction } from 'app/types'
import { updateDailyLogs } from './updateDailyLogs'

/** Takes the new values by their paths, such as "driver.firstName". */
export const editHeaderFields = (date: string, fields: Readonly<Record<string, unknown>>) =>
  updateDailyLogs(updater => updater.editHeaderFields(date, fields))

/** Takes what has changed in the driver's profile or the carrier's data over into today's log. */
export const syncUserProfile = (): AsyncAction =>
  updateDailyLogs(updater => {
    const { today } = updater
    const { user, carrier } = updater.state
    if (!user?.isLoggedIn || !carrier || !today) return
    updater.editHeaderFields(today.date, today.getHeaderFieldEditsFromUser(user, carrier))
  })
