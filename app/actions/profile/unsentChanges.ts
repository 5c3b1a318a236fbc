import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { describeStatusAt, isStatusChange } from 'app/models/log/dailyLogUtils'
import { type DailyLog, DailyLogEvents, type ELDEvent } from 'app/models/ModelRegistry'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import { getUnsentDailyLogEvents } from 'app/services/localStorage/dailyLogs'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.actions.profile')

/**
 * For a driver whose logs another phone may go on with: the changes of status that only this one has.
 * Empty when there are none.
 */
export const describeUnsentChanges =
  (): AsyncAction<string> =>
  async ({ db, getState }) => {
    const { dailyLogs, user } = getState()
    return listChanges(await db.dispatch(findUnsentChanges(user!.id!, dailyLogs.all)))
  }

/** The same for changes that are gone, because another phone has gone on with the logs. */
export const describeLostChanges =
  (): AsyncAction<string> =>
  async ({ db, getState }) => {
    const { user } = getState()
    if (!user) return ''
    try {
      return listChanges((await db.dispatch(getAppState(`lostChanges:${user.id!}`))) ?? [])
    } catch (error) {
      logger.error(`failed to find the lost changes, error=${describeError(error)}`)
      return ''
    }
  }

/** The driver has read them. On a full phone they stay stored, and are told again after a restart. */
export const forgetLostChanges =
  (): AsyncAction =>
  async ({ db, getState }) => {
    try {
      await db.dispatch(setAppState(`lostChanges:${getState().user!.id!}`, null))
    } catch (error) {
      logger.warn(`failed to forget the lost changes, error=${describeError(error)}`)
    }
  }

function listChanges(changes: readonly string[]) {
  if (changes.length === 0) return ''
  const list = changes.map(change => `• ${change}`).join('\n')
  return `These changes were not sent. Please enter them again where your log lacks them:\n\n${list}`
}

export function findUnsentChanges(
  userId: number,
  logs: readonly DailyLog[],
): StorageOperation<readonly string[]> {
  return async tx => {
    try {
      const { events } = await tx.dispatch(getUnsentDailyLogEvents(userId))
      const numbers = events.map(event =>
        event instanceof DailyLogEvents.AddEldEvent ? event.payload.sequenceNo : null,
      )
      return describeChanges(logs, ({ sequenceNo }) => numbers.includes(sequenceNo))
    } catch (error) {
      // The driver must get in and out all the same.
      logger.error(`failed to find the unsent changes, error=${describeError(error)}`)
      return []
    }
  }
}

/** Keeps those that the new logs lack until the driver has read them. */
export function keepLostChanges(
  userId: number,
  unsent: readonly string[],
  logs: readonly DailyLog[],
): StorageOperation<void> {
  return async tx => {
    if (unsent.length === 0) return
    const present = describeChanges(logs)
    const lost = unsent.filter(change => !present.includes(change))
    const key = `lostChanges:${userId}` as const
    const earlier = (await tx.dispatch(getAppState(key))) ?? []
    if (lost.length > 0) await tx.dispatch(setAppState(key, [...earlier, ...lost]))
  }
}

const describeChanges = (logs: readonly DailyLog[], isMeant = (_: ELDEvent) => true) =>
  logs.flatMap(log =>
    log.activeEldEvents
      .filter(event => isStatusChange(event) && isMeant(event))
      .map(event => event.eventDateTime)
      .filter((time, index, times) => {
        // A use type and its duty status are one change.
        const next = times[index + 1]
        return !next || next.epochMilliseconds - time.epochMilliseconds > 100
      })
      .map(time => describeStatusAt(log, time)),
  )
