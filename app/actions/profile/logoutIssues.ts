import { addDays } from 'app/core/time/days'
import { BackendError } from 'app/models/BackendError'
import { DutyStatus, MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { mapDutyStatus } from 'app/models/log/dailyLogUtils'
import type { State } from 'app/types'

/** Returns what the driver should take care of before logging out. */
export function getLogoutIssues({ dailyLogs: { all, today }, user }: State) {
  const firstDate = today && addDays(today.date, 2 - MaxDaysToSync)
  const isUncertified = all.some(log => log !== today && log.date >= firstDate! && !log.isSigned)
  return [
    ...(isUncertified ? ['You have uncertified logs to review.'] : []),
    ...(user?.exemptFromHosRules ? ['You are registered as an exempt driver.'] : []),
  ]
}

/** Returns true if the current duty status is one in which the truck moves. */
export const isInMovingStatus = (state: State) => movingStatuses.includes(getStatus(state))

export const getStatusText = (state: State) =>
  DutyStatus._toString(getStatus(state)).replace('\n', ' ')

const getStatus = ({ dailyLogs: { today } }: State) =>
  mapDutyStatus(today?.currentDutyStatus ?? null, today?.currentUseType)

const movingStatuses: readonly DutyStatus[] = [
  DutyStatus.Driving,
  DutyStatus.PersonalConveyance,
  DutyStatus.YardMove,
]

/**
 * Returns true if the driver is now logged in on another phone, or if the backend has revoked the
 * driver's access.
 */
export const isUnrecoverable = (error: unknown) =>
  [
    BackendError.DriverLockError,
    BackendError.InvalidUserCredentials,
    BackendError.InvalidClientCredentials,
  ].some(code => BackendError.matchesCode(error, code))
