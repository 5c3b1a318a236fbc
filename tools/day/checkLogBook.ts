import { deepStrictEqual } from 'node:assert'
import { dailyLogReducer } from 'app/models/log/dailyLogReducer'
import { type DailyLog, DailyLogEvent } from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import type { Database } from 'simulation/backend/Database'
import type { UploadedLogEvent } from 'simulation/backend/tables'

/**
 * Checks that the backend has each of the driver's events once, that its logs are the result of
 * these events, and that the phone shows the same logs. Returns all events that the backend has
 * ever received.
 */
export async function checkLogBook(db: Database, driverId: string, shown: unknown) {
  const { logs } = db.getLogBook(driverId)
  const events = (await db.readAppended(`dailyLogEvents-${driverId}`)) as UploadedLogEvent[]
  deepStrictEqual(
    events.map(event => event.sequence_no),
    events.map((_, index) => index + 1),
    'the back-end has events twice, or lacks some',
  )
  const rebuilt = events
    .map(event => Model.deserialize(event, DailyLogEvent))
    .reduce<readonly DailyLog[]>(dailyLogReducer, [])
  deepStrictEqual(toPlain(rebuilt.map(log => log.toBackend())), logs, 'its events make other logs')
  deepStrictEqual(toPlain(shown), logs, 'the phone has other logs')
  return events
}

const toPlain = (value: unknown) => JSON.parse(JSON.stringify(value))
