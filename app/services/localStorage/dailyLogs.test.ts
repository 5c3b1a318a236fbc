/*
 * Checks how logs and events are read, cut back and deleted, mostly on one shared set of records.
 * Each log stores the number of the last event it includes, and the tests follow how that number
 * decides which events go with it. A second driver's records show that operations stay within one
 * driver.
 */
import { DailyLog } from 'app/models/log/DailyLog'
import { DailyLogEvent, ReleaseLock } from 'app/models/log/DailyLogEvents'
import { findIds, openTestDatabase, saveAll } from 'simulation/testing/database'
import { expect, test } from 'vitest'
import * as dailyLogs from './dailyLogs'

/**
 * `day` must be a single digit, as it is put behind a zero in the date.
 */
function makeLog(day: number, sourceSequenceNo: number, userId = 1) {
  const date = `2024-03-0${day}`
  const startTime = Temporal.Instant.from(`${date}T06:00Z`)
  const endTime = startTime.add({ hours: 24 })
  return new DailyLog({ date, startTime, endTime, sourceSequenceNo, userId })
}

const makeEvent = (sequenceNo: number, userId = 1) =>
  new ReleaseLock({ sequenceNo, userId, date: '2024-03-01', payload: new ReleaseLock.Payload() })

/** The logs end with the events 5, 9 and 12. The second driver also has a log and an event. */
async function openWithLogs() {
  const db = await openTestDatabase()
  const events = Array.from({ length: 14 }, (_, index) => makeEvent(index + 1))
  // The logs get the IDs 1 to 4 in this order, which isn't the order of their dates. The first
  // driver's events get IDs equal to their numbers, and the second driver's event 20 gets ID 15.
  await saveAll(db, [
    ...[makeLog(2, 9), makeLog(1, 5), makeLog(3, 12), makeLog(1, 20, 2)].map(
      dailyLogs.saveDailyLog,
    ),
    ...[...events, makeEvent(20, 2)].map(dailyLogs.saveDailyLogEvent),
  ])
  return db
}

test('logs are sorted by date, and events by number', async () => {
  const db = await openWithLogs()
  // The limit picks the two newest days, March 3 and 2, and the result is then reversed to oldest
  // first.
  expect(await findIds(db, dailyLogs.getLastDailyLogs(1, 2))).toEqual([1, 3])
  expect(await findIds(db, dailyLogs.getLastDailyLogs(1))).toEqual([2, 1, 3])
  expect(await db.dispatch(dailyLogs.getMaxDailyLogSourceSequenceNo(1))).toBe(12)
  expect(await db.dispatch(dailyLogs.getMaxDailyLogSourceSequenceNo(3))).toBe(0)
  const events = await db.dispatch(dailyLogs.getDailyLogEventsSinceSequenceNo(1, 12))
  // `createdAt` is set when saving, so only its presence is checked.
  expect(events).toEqual(
    [makeEvent(13), makeEvent(14)].map((event, index) =>
      expect.objectContaining({ ...event, id: 13 + index, createdAt: expect.anything() }),
    ),
  )
})

test('deleting logs after a sequence number also deletes all events after the newest remaining log', async () => {
  const db = await openWithLogs()
  // The logs ending with 9 and 12 are deleted, which leaves 5 as the newest end. Events are then
  // cut after 5 and not after 8, so the nine events 6 to 14 go.
  expect(
    await db.dispatch(dailyLogs.deleteDailyLogsAndEventsModifiedSinceSequenceNo(1, 8)),
  ).toEqual({
    maxSequenceNo: 5,
    dailyLogsAffected: 2,
    dailyLogEventsAffected: 9,
  })
  expect(await findIds(db, dailyLogs.getDailyLogEventsSinceSequenceNo(1, 4))).toEqual([5])
  expect(await findIds(db, dailyLogs.getLastDailyLogs(2))).toEqual([4])
  expect(await findIds(db, dailyLogs.getDailyLogEventsSinceSequenceNo(2, 0))).toEqual([15])
})

test('a damaged record leaves the others readable', async () => {
  const db = await openWithLogs()
  // Cuts the JSON of one field short, so that this record can't be decoded. The query must skip it
  // and not fail as a whole.
  await db.dispatch(tx => tx.executeSql("UPDATE dailyLog SET eldEvents = '[{' WHERE id = 1"))
  expect(await findIds(db, dailyLogs.getLastDailyLogs(1))).toEqual([2, 3])
  await db.dispatch(tx => tx.executeSql("UPDATE dailyLogEvent SET payload = '{' WHERE id = 13"))
  expect(await findIds(db, dailyLogs.getDailyLogEventsSinceSequenceNo(1, 12))).toEqual([14])
})

test('logs are deleted by date', async () => {
  const db = await openWithLogs()
  expect(await db.dispatch(dailyLogs.deleteDailyLogsAtDates(1, []))).toBe(0)
  // No log has the last date, so the count is 2: it tells how many logs were deleted, not how many
  // dates were passed.
  const dates = ['2024-03-01', '2024-03-03', '2024-03-04']
  expect(await db.dispatch(dailyLogs.deleteDailyLogsAtDates(1, dates))).toBe(2)
  expect(await findIds(db, dailyLogs.getLastDailyLogs(1))).toEqual([1])
})

// The calls are wrapped in functions so that they throw inside `expect`, not while the table is
// built.
test.each([
  ['dailyLog.userId', () => dailyLogs.saveDailyLog(makeLog(1, 1).clone({ userId: null }))],
  ['dailyLogEvent.userId', () => dailyLogs.saveDailyLogEvent(new DailyLogEvent({ date: '' }))],
])('%s is required', (field, save) => {
  expect(save).toThrow(`${field} is required`)
})

// The numbers are checked before an operation is returned, so a wrong one can't delete anything,
// even in the combined deletion.
test.each([
  () => dailyLogs.deleteDailyLogEventsSinceSequenceNo(1, 3.5),
  () => dailyLogs.deleteDailyLogsModifiedSinceSequenceNo(1, Number.NaN),
  () => dailyLogs.deleteDailyLogsAndEventsModifiedSinceSequenceNo(1, 3.5),
])("logs and events can't be deleted by a sequence number that is not an integer", remove => {
  expect(remove).toThrow('sequenceNo must be an integer')
})
