/*
 * Collects the people behind a day's events into one list without duplicates. Users are told apart
 * by email, with the unidentified driver under an empty one, and an event whose origin isn't known
 * counts for the log's driver.
 */
import { ChangeRequestUserRoles } from 'app/models/log/changeRequestConstants'
import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { ReportUser } from '../DailyReport'

interface Activity {
  user: ReportUser
  lastActiveAt: number
}

/**
 * Returns the day's users, most recently active first. Events refer to the positions in this list.
 */
export function listUsers(log: DailyLog, events: readonly ELDEvent[]): readonly ReportUser[] {
  const activities = new Map<string, Activity>()
  const note = (user: ReportUser, time: number) => {
    const email = user.email ?? ''
    // The first user noted for an email stays, so the log's driver keeps account type D even if a
    // later event gives another role.
    activities.set(email, { user: activities.get(email)?.user ?? user, lastActiveAt: time })
  }
  const { firstName, lastName, email } = log.driver
  const driver = new ReportUser({ accountType: 'D', firstName, lastName, email })
  // Time 0 lists the driver even on a day without events, but after users with a later time.
  note(driver, 0)
  for (const { isUnidentified, originUserInstanceId, eventDateTime } of events) {
    const time = eventDateTime.epochMilliseconds
    const origin = originUserInstanceId && log.getUserByInstanceId(originUserInstanceId)
    if (isUnidentified) {
      if (!activities.has('')) note(unidentifiedDriver, time)
    } else if (origin) {
      const accountType = origin.role === ChangeRequestUserRoles.MANAGER ? 'S' : 'D'
      const { firstName, lastName, email } = origin
      note(new ReportUser({ accountType, firstName, lastName, email }), time)
    } else {
      note(driver, time)
    }
  }
  return [...activities.values()]
    .sort((a, b) => b.lastActiveAt - a.lastActiveAt)
    .map(({ user }) => user)
}

const unidentifiedDriver = new ReportUser({
  accountType: 'D',
  firstName: 'UNIDENTIFIED',
  lastName: 'DRIVER',
  email: '',
})
