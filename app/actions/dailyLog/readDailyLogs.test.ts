import { setCurrentDutyStatus } from 'app/actions/eld'
import { SET_USER } from 'app/actions/profile/types'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { LogDate } from 'app/models/log/LogDate'
import type { DailyLog } from 'app/models/ModelRegistry'
import { saveChangedDailyLogs } from 'app/services/localStorage/dailyLogs'
import { holdClock } from 'simulation/testing/clock'
import { openLogBook } from 'simulation/testing/logBook'
import { expect, test, vi } from 'vitest'
import { loadDailyLog, maybeCreateDailyLog, maybeRotateDailyLog, reserveMissingLogs } from '.'

const dates = ['2024-03-05', '2024-03-06', '2024-03-07']

/** Three logs as the last upload left them, and two changes since; the last event is number 11. */
async function openWithStoredLogs() {
  const book = await openLogBook()
  const { db, dispatch, getLogs, getState } = book
  const setStatus = (code: number, date: string, time: string) =>
    dispatch(
      setCurrentDutyStatus(
        code,
        true,
        null,
        'Depot',
        Temporal.Instant.from(`${date}T${time}-06:00`),
      ),
    )
  for (const date of dates) {
    await dispatch(maybeCreateDailyLog(date))
    await setStatus(4, date, '08:00')
    await setStatus(1, date, '17:00')
  }
  await db.dispatch(saveChangedDailyLogs(getState().user!.id!, getLogs()))
  await setStatus(4, dates[2], '18:00')
  await setStatus(2, dates[2], '19:00')
  const damage = (sql: string) => db.dispatch(tx => tx.executeSql(sql))
  return { ...book, damage, setStatus }
}

const showStatuses = (logs: readonly DailyLog[]) =>
  logs.map(log => log.eldEvents.map(event => event.eventCode).join(''))

const wreck = (id: number) =>
  `UPDATE dailyLog SET startTime = 'x', eldEvents = '[{', maxEldSequenceNo = 'x' WHERE id = ${id}`

test('a log whose events have got higher numbers reads back as it is stored', async () => {
  const { damage, dispatch, getLogs } = await openWithStoredLogs()
  await damage(`UPDATE dailyLog SET maxEldSequenceNo = 99,
    eldEvents = replace(eldEvents, '"sequence_no":4', '"sequence_no":99') WHERE id > 1`)
  await dispatch(loadDailyLog())
  expect(getLogs()[1].maxEldSequenceNo).toBe(99)
})

test.each([
  ['a log', "UPDATE dailyLog SET eldEvents = '[{' WHERE id = 2", ['41', '41', '4142'], 9],
  ['the newest log', "UPDATE dailyLog SET eldEvents = '[{' WHERE id = 3", ['41', '41', '4142'], 9],
  ['a number', "UPDATE dailyLog SET maxEldSequenceNo = 'x'", ['41', '41', '4142'], 12],
  ['a number, now too high', 'UPDATE dailyLog SET maxEldSequenceNo = 99', ['41', '41', '4142'], 9],
  [
    'the last event and to the number of the one before',
    `UPDATE dailyLogEvent SET payload = replace(payload, '"sequence_no":7', '"sequence_no":99');
    UPDATE dailyLogEvent SET payload = '{' WHERE id = 11`,
    ['41', '41', '414'],
    101,
  ],
  [
    'the header of a log recorded on another phone',
    "DELETE FROM dailyLogEvent WHERE sequenceNo < 10; UPDATE dailyLog SET driver = '{' WHERE id = 2",
    ['41', '41', '4142'],
    9,
  ],
  [
    'all of a log recorded on another phone',
    `DELETE FROM dailyLogEvent WHERE sequenceNo < 10; ${wreck(2)}`,
    ['41', '4142'],
    12,
  ],
  [
    "today's log, begun on another phone",
    `DELETE FROM dailyLogEvent WHERE sequenceNo < 9; ${wreck(3)}`,
    ['41', '41', '142'],
    12,
  ],
  ['the day of a log', "UPDATE dailyLog SET date = '' WHERE id = 2", ['41', '41', '4142'], 9],
  [
    'the day of a log recorded on another phone',
    'DELETE FROM dailyLogEvent WHERE sequenceNo < 10; UPDATE dailyLog SET date = NULL WHERE id = 2',
    ['41', '41', '4142'],
    9,
  ],
  [
    'the century of a log',
    "UPDATE dailyLog SET date = '2124-03-06' WHERE id = 2",
    ['41', '41', '4142'],
    9,
  ],
  [
    'all events of a log',
    'UPDATE dailyLog SET eldEvents = NULL WHERE id = 2',
    ['41', '41', '4142'],
    9,
  ],
  [
    'the begin of a log recorded on another phone',
    "DELETE FROM dailyLogEvent WHERE sequenceNo < 10; UPDATE dailyLog SET startTime = 'x' WHERE id = 2",
    ['41', '41', '4142'],
    9,
  ],
  [
    'an event in a log recorded on another phone',
    `DELETE FROM dailyLogEvent WHERE sequenceNo < 10;
    UPDATE dailyLog SET eldEvents = replace(eldEvents, '2024-03-06T14:00', 'x') WHERE id = 2`,
    ['41', '1', '4142'],
    9,
  ],
  [
    'the truck of an event',
    `UPDATE dailyLog SET eldEvents = replace(eldEvents, '"vehicle_instance_id":null', '"vehicle_instance_id":"x"')`,
    ['41', '41', '4142'],
    9,
  ],
  [
    'every log, also what they began with',
    'DELETE FROM dailyLogEvent WHERE sequenceNo < 10; DELETE FROM dailyLog',
    ['42'],
    12,
  ],
  ['an event', "UPDATE dailyLogEvent SET payload = '{' WHERE id = 10", ['41', '41', '412'], 9],
  [
    'the last event',
    "UPDATE dailyLogEvent SET payload = '{' WHERE id = 11",
    ['41', '41', '414'],
    9,
  ],
  [
    'the day of an event',
    "UPDATE dailyLogEvent SET date = '' WHERE id = 10",
    ['41', '41', '412'],
    9,
  ],
])('damage to %s leaves the rest, and recording goes on', async (_, sql, statuses, eldNo) => {
  const { damage, dispatch, getLogs, getState, setStatus } = await openWithStoredLogs()
  for (const statement of sql.split(';')) await damage(statement)
  await dispatch(loadDailyLog())
  expect(showStatuses(getLogs())).toEqual(statuses)
  await setStatus(1, dates[2], '20:00')
  expect(getState().dailyLogs).toMatchObject({ maxSequenceNo: 12, maxEldSequenceNo: eldNo })
  await dispatch(loadDailyLog())
  expect(showStatuses(getLogs())).toEqual([...statuses.slice(0, -1), `${statuses.at(-1)}1`])
})

test.each([
  ['the number of its events', 'maxEldSequenceNo = NULL'],
  ['its trucks', "vehicles = '[]', currentVehicleInstanceId = '2024-03-05:1'"],
])('a log that has lost %s takes the next event', async (_, values) => {
  const { damage, db, dispatch, getLogs, getState, setStatus } = await openWithStoredLogs()
  await db.dispatch(saveChangedDailyLogs(getState().user!.id!, getLogs()))
  await damage(`UPDATE dailyLog SET ${values}`)
  await dispatch(loadDailyLog())
  await setStatus(1, dates[2], '20:00')
  const events = getLogs().flatMap(log => log.eldEvents)
  expect(events.map(event => event.sequenceNo)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9])
})

test('a driver whose logs are all lost begins new ones, under new numbers', async () => {
  const { damage, dispatch, getLogs, getState, setStatus } = await openWithStoredLogs()
  await damage('DELETE FROM dailyLogEvent')
  for (const id of [1, 2, 3]) await damage(wreck(id))
  await dispatch(loadDailyLog())
  expect(getLogs()).toEqual([])
  await dispatch(maybeCreateDailyLog(dates[2]))
  await setStatus(4, dates[2], '20:00')
  expect(getState().dailyLogs).toMatchObject({ maxSequenceNo: 11, maxEldSequenceNo: 10 })
  await dispatch(loadDailyLog())
  expect(showStatuses(getLogs())).toEqual(['4'])
})

test.each([
  { driver: 'without a back-end account', remoteId: null, count: 1 },
  { driver: 'with one, whose upload stores it', remoteId: '7', count: 0 },
])('a new day is stored $count times for a driver $driver', async ({ remoteId, count }) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { db, dispatch, getLogs, getState } = await openLogBook()
  dispatch({ type: SET_USER, user: getState().user!.clone({ remoteId }) })
  vi.setSystemTime('2024-03-05T12:00:00-06:00')
  await dispatch(maybeRotateDailyLog())
  await dispatch(maybeRotateDailyLog())
  vi.useRealTimers()
  const stored = await db.dispatch(tx => tx.executeSql('SELECT id FROM dailyLog'))
  expect(stored.rows).toHaveLength(count)
  const logs = getLogs()
  await dispatch(loadDailyLog())
  expect(getLogs()).toEqual(logs)
})

test.each([
  ['an event', "eldEvents = replace(eldEvents, '2024-03-05', 'x')"],
  ['the driver', "driver = '{'"],
])('the oldest day still shows after damage to %s, whatever places are kept', async (_, values) => {
  const { damage, db, dispatch, getLogs } = await openWithStoredLogs()
  holdClock(`${LogDate.offset(dates[0], MaxDaysToSync - 1)}T20:00:00-06:00`)
  await damage(`UPDATE dailyLog SET ${values} WHERE id = 1`)
  // A phone may be damaged again before it hears from the back-end.
  for (let i = 0; i < 2; i++) await db.dispatch(reserveMissingLogs)
  await dispatch(loadDailyLog())
  expect(getLogs().map(log => log.date)).toEqual(dates)
})

test('a clock that begins anew makes the phone read no more than some weeks', async () => {
  const { damage, dispatch, getState } = await openWithStoredLogs()
  const days = Array.from({ length: 99 }, (_, age) => LogDate.offset(dates[0], -1 - age))
  for (const day of days)
    await damage(`INSERT INTO dailyLog(userId, date) SELECT userId, '${day}' FROM dailyLog LIMIT 1`)
  holdClock('2015-01-01T00:00Z')
  await dispatch(loadDailyLog())
  expect(getState().dailyLogs.incompleteDates.length).toBeLessThan(2 * MaxDaysToSync)
})
