import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { type DriverChange, findDriverChanges } from 'app/models/log/driverChanges'
import { getProfileFieldName } from 'app/models/profile/profileFieldNames'
import { addToAppState, getAppState, setAppState } from 'app/services/localStorage/appState'
import { getChangeRequestsAtDates } from 'app/services/localStorage/changeRequests'
import { getUnsentDailyLogEvents } from 'app/services/localStorage/dailyLogs'
import type { AsyncAction } from 'app/types'
import { findLeftOnPhone } from './leftOnPhone'

const logger = getLogger('app.actions.profile')

/**
 * Lists the changes that only this phone has, for a driver who is about to leave it. They stay here
 * until the next login. Returns an empty text if there are none.
 */
export const describeUnsentChanges =
  (): AsyncAction<string> =>
  async ({ db, dispatch, getState }) => {
    const { dirtyFields, isELogging } = getState().user!
    // Nothing is ever uploaded for a driver without an account.
    if (isELogging) return ''
    const changes = [...(await dispatch(findUnsentLogChanges())), ...nameFields(dirtyFields)]
    const left = await db.dispatch(findLeftOnPhone(getState())).catch(error => {
      logger.error(`failed to find what stays on the phone, error=${describeError(error)}`)
      return []
    })
    return [list(LEFT, [...changes, ...left]), changes.length > 0 && ELSEWHERE]
      .filter(Boolean)
      .join('\n\n')
  }

export const findUnsentLogChanges =
  (): AsyncAction<readonly string[]> =>
  async ({ db, getState }) => {
    const { dailyLogs, user } = getState()
    const changes = await db.dispatch(findUnsentChanges(user!.id!, dailyLogs.all))
    return changes.map(({ text }) => text)
  }

/**
 * Lists changes that were lost because another phone has continued the logs, and entries that were
 * made while the clock was wrong.
 */
export const describeLostChanges =
  (): AsyncAction<string> =>
  async ({ db, getState }) => {
    const { user } = getState()
    if (!user) return ''
    try {
      const changes = (await db.dispatch(getAppState(`lostChanges:${user.id!}`))) ?? []
      const entries = (await db.dispatch(getAppState(`withdrawnEntries:${user.id!}`))) ?? []
      return [list(LOST, changes), ...entries.map(describeWithdrawn)].filter(Boolean).join('\n\n')
    } catch (error) {
      logger.error(`failed to find the lost changes, error=${describeError(error)}`)
      return ''
    }
  }

/**
 * Forgets the lost changes after the driver has read them. If the phone's storage is full, they
 * stay stored and are shown again after a restart.
 */
export const forgetLostChanges =
  (): AsyncAction =>
  async ({ db, getState }) => {
    const { id } = getState().user!
    try {
      await db.dispatch(setAppState(`lostChanges:${id!}`, null))
      await db.dispatch(setAppState(`withdrawnEntries:${id!}`, null))
    } catch (error) {
      logger.warn(`failed to forget the lost changes, error=${describeError(error)}`)
    }
  }

const LOST =
  'These changes were not sent. Please enter them again if they are missing from your log:'
const LEFT = 'These are only on this phone. They will be sent when you log in on it again:'
const ELSEWHERE = 'If you switch to another phone first, enter them there.'

const list = (title: string, items: readonly string[]) =>
  items.length > 0 ? `${title}\n\n${items.map(item => `• ${item}`).join('\n')}` : ''

const describeWithdrawn = (entry: string) =>
  `${entry} was entered while your phone's clock was wrong. Please enter it again with the correct time.`

/** Returns the names of the fields, except the saved ELD, which the phone sets automatically. */
const nameFields = (fields: readonly string[]) =>
  fields
    .filter(field => field !== 'savedDevices')
    .map(getProfileFieldName)
    .map(name => name[0].toUpperCase() + name.slice(1))

export function findUnsentChanges(
  userId: number,
  logs: DailyLogs,
): StorageOperation<readonly DriverChange[]> {
  return async tx => {
    try {
      const events = await tx.dispatch(getUnsentDailyLogEvents(userId))
      const dates = logs.map(({ date }) => date)
      const requests = await tx.dispatch(getChangeRequestsAtDates(userId, dates))
      return findDriverChanges(logs, events, requests)
    } catch (error) {
      // The driver must still be able to log in and out.
      logger.error(`failed to find the unsent changes, error=${describeError(error)}`)
      return []
    }
  }
}

/** Stores the changes that are missing from the new logs, until the driver has read them. */
export const keepLostChanges = (userId: number, unsent: readonly DriverChange[], logs: DailyLogs) =>
  addToAppState(
    `lostChanges:${userId}`,
    unsent.filter(change => !change.isIn(logs)).map(({ text }) => text),
  )

/** Stores the names of lost profile fields, until the driver has read them. */
export const keepLostFields = (userId: number, fields: readonly string[]) =>
  addToAppState(`lostChanges:${userId}`, nameFields(fields))
