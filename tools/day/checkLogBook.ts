import { deepStrictEqual } from 'node:assert'
import { dailyLogReducer } from 'app/models/log/dailyLogReducer'
import { type DailyLog, DailyLogEvent } from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import type { Database } from 'simulation/backend/Database'
import type { UploadedLogEvent } from 'simulation/backend/tables'

/**
 * The back-end must have the driver's events each once, its logs must be what these make, and the phone
 * must have the same. Gives the events, which are all that the back-end has ever taken.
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
