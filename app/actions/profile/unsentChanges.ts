import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { describeStatusAt, isStatusChange } from 'app/models/log/dailyLogUtils'
import { type DailyLog, DailyLogEvents } from 'app/models/ModelRegistry'
import { getUnsentDailyLogEvents } from 'app/services/localStorage/dailyLogs'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.actions.profile')

/**
 * For a driver whose logs another phone goes on with: the changes of status that only this one has.
 * Empty when there are none.
 */
export const describeUnsentChanges =
  (): AsyncAction<string> =>
  async ({ db, getState }) => {
    const { dailyLogs, user } = getState()
    try {
      const { events } = await db.dispatch(getUnsentDailyLogEvents(user!.id!))
      const numbers = events.map(event =>
        event instanceof DailyLogEvents.AddEldEvent ? event.payload.sequenceNo : null,
      )
      const changes = dailyLogs.all.flatMap(log => describeChanges(log, numbers))
      if (changes.length === 0) return ''
      const list = changes.map(change => `• ${change}`).join('\n')
      return `These changes were not sent. Please enter them again where your log lacks them:\n\n${list}`
    } catch (error) {
      // The driver must get out all the same.
      logger.error(`failed to find the unsent changes, error=${describeError(error)}`)
      return ''
    }
  }

function describeChanges(log: DailyLog, numbers: readonly (number | null)[]) {
  return log.activeEldEvents
    .filter(event => isStatusChange(event) && numbers.includes(event.sequenceNo))
    .map(event => event.eventDateTime)
    .filter((time, index, times) => {
      // A use type and its duty status are one change.
      const next = times[index + 1]
      return !next || next.epochMilliseconds - time.epochMilliseconds > 100
    })
    .map(time => describeStatusAt(log, time))
}
