import type { StorageOperation } from 'app/core/database'
import { DailyLogEvents } from 'app/models/ModelRegistry'
import { insertModels } from 'app/services/localStorage/records'
import { type Change, makeLogs } from 'simulation/testing/hosLogs'

const hour = 3_600_000

/** Adds logs of a number of days until a time in milliseconds, and the events they consist of. */
export const addPastLogs =
  (userId: number, days: number, until: number): StorageOperation<void> =>
  async tx => {
    const logs = makeLogs(makeChanges(days, until), until).map(log => log.clone({ userId }))
    const events = logs.flatMap(({ date, eldEvents }) =>
      eldEvents.map(payload => {
        const { sequenceNo } = payload
        return new DailyLogEvents.AddEldEvent({ userId, date, sequenceNo, payload })
      }),
    )
    await tx.dispatch(insertModels(logs))
    await tx.dispatch(insertModels(events))
  }

/** Each day has ten hours of work with a stop every hour, followed by the sleeper berth. */
function makeChanges(days: number, until: number) {
  return Array.from({ length: days }, (_, day) => {
    const begin = until - (days - day) * 24 * hour
    const work = Array.from(
      { length: 20 },
      (_, index): Change => [begin + index * (hour / 2), index % 2 ? 'on' : 'driving'],
    )
    return [...work, [begin + 10 * hour, 'sleeper'] satisfies Change]
  }).flat()
}
