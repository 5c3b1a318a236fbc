/*
 * Stores the daily logs that a driver's phone uploads and gives them back on request. An upload is
 * checked as a whole before anything is saved, then the log book is replaced, the events are
 * appended to the driver's own list, and the change requests follow the events. The book's
 * `sequence_no` is the highest number used so far, and each upload must lie above it.
 */
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import { sortLogs } from 'app/models/log/dailyLogUtils'
import { requireLock } from './accounts'
import { followChangeRequests } from './changeRequests'
import { nodes, type Subject, takeLast } from './resolvers'
import type { DriverRow, UploadedLog, UploadedLogEvent } from './tables'

const logger = getLogger('app.services.backend.mock')

export const dailyLogs = {
  mutations: {
    update_daily_logs({ events, logs, hos_snapshot }: UpdateDailyLogsInput, call) {
      const { db } = call
      requireLock(call)
      const driver = call.driver()
      const book = db.getLogBook(driver.id)
      const numbers = events.map(event => event.sequence_no)
      const logNumbers = logs.map(log => log.source_sequence_no)
      const isValid = [...numbers, ...logNumbers].every(Number.isInteger)
      if (!isValid || !logs.every(log => /^\d{4}-\d\d-\d\d$/.test(log.date)))
        throw new BackendError(BackendError.ValidationError)
      // If a number could be used twice, the same log would have two histories.
      if ([...numbers, ...logNumbers].some(number => number <= book.sequence_no))
        throw new BackendError(BackendError.StaleOperation)
      // A gap is only reported, and the upload is still saved. After number 5, events 6 and 7 fit,
      // while 6 and 8 cause the warning.
      if (numbers.some((number, index) => number !== book.sequence_no + 1 + index))
        logger.warn(`daily log events of driver=${driver.id} have a gap after ${book.sequence_no}`)

      // An uploaded log replaces the stored one of the same date. Other dates stay as they are.
      const dates = new Set(logs.map(log => log.date))
      db.logBooks.save({
        id: driver.id,
        logs: sortLogs([...book.logs.filter(log => !dates.has(log.date)), ...logs]),
        sequence_no: Math.max(book.sequence_no, ...numbers, ...logNumbers),
        hos_snapshot,
      })
      db.append(`dailyLogEvents-${driver.id}`, events)
      followChangeRequests(events, call)
      return { driver }
    },
  },

  types: {
    Query: {
      app_install: (_: unknown, __: object, call) => call.driverInstall(),
    },
    Driver: {
      // Takes the last logs first and filters them afterwards, so there can be fewer than `last`
      // even if older logs would match `since_sequence_no`.
      daily_logs({ id }: DriverRow, { last, since_sequence_no }: DailyLogsArgs, { db }) {
        const logs = takeLast(db.getLogBook(id).logs, last)
        return nodes(
          logs
            .filter(log => log.source_sequence_no > (since_sequence_no ?? 0))
            .map(log => ({ id: `${id}-${log.date}`, date: log.date, payload: log })),
        )
      },
    },
  },
} satisfies Subject

interface UpdateDailyLogsInput {
  events: UploadedLogEvent[]
  logs: UploadedLog[]
  hos_snapshot: object | null
}

interface DailyLogsArgs {
  last?: number | null
  since_sequence_no?: number | null
}
