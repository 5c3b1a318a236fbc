/*
 * Damages or empties the tables of a simulated phone's log book with SQL, then loads the logs
 * again to check what is still shown and that recording goes on. Loading joins the stored log rows
 * with the events numbered after them, so a loss in one table may be made up from the other. The
 * statuses entered after a loss are loaded once more, which shows that they were stored too. The
 * last test checks when a new day gets a row.
 */
import { setCurrentDutyStatus } from 'app/actions/eld'
import { SET_USER } from 'app/actions/profile/types'
import type { DailyLog } from 'app/models/ModelRegistry'
import { saveChangedDailyLogs } from 'app/services/localStorage/dailyLogs'
import { openLogBook } from 'simulation/testing/logBook'
import { expect, test, vi } from 'vitest'
import { loadDailyLog, maybeCreateDailyLog, maybeRotateDailyLog } from '.'

const dates = ['2024-03-05', '2024-03-06', '2024-03-07']

/**
 * Opens three logs as the latest upload left them, with two changes since then. The last event is
 * number 11.
 */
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
  // Rows 1 to 3 now hold events up to number 9. The two statuses below exist only as events 10 and
  // 11, so a load has to replay them.
  await db.dispatch(saveChangedDailyLogs(getState().user!.id!, getLogs()))
  await setStatus(4, dates[2], '18:00')
  await setStatus(2, dates[2], '19:00')
  const damage = (sql: string) => db.dispatch(tx => tx.executeSql(sql))
  return { ...book, damage, setStatus }
}

const showStatuses = (logs: readonly DailyLog[]) =>
  logs.map(log => log.eldEvents.map(event => event.eventCode).join(''))

/**
 * With the start time unreadable as well, no part of the row can be kept, so the whole log goes
 * instead of staying with no events.
 */
const wreck = (id: number) =>
  `UPDATE dailyLog SET startTime = 'x', eldEvents = '[{' WHERE id = ${id}`

// Replay starts after the highest number in the readable logs. Without log 3 that is 6, so events
// 7 to 11 rebuild the day as 4142. Without log 2 it is still 9, so that day stays missing.
test.each([
  ['the events of a log', "UPDATE dailyLog SET eldEvents = '[{' WHERE id = 2", ['41', '', '4142']],
  ['the newest events', "UPDATE dailyLog SET eldEvents = '[{' WHERE id = 3", ['41', '41', '42']],
  [
    'an event in a log',
    "UPDATE dailyLog SET eldEvents = replace(eldEvents, '2024-03-06T14:00', 'x') WHERE id = 2",
    ['41', '1', '4142'],
  ],
  ['the driver', "UPDATE dailyLog SET driver = '{' WHERE id = 2", ['41', '41', '4142']],
  ['all of a log', wreck(2), ['41', '4142']],
  ['all of the newest log', wreck(3), ['41', '41', '4142']],
  ['an event', "UPDATE dailyLogEvent SET payload = '{' WHERE id = 10", ['41', '41', '412']],
  ['the last event', "UPDATE dailyLogEvent SET payload = '{' WHERE id = 11", ['41', '41', '414']],
])('after damage to %s, the rest is shown and recording continues', async (_, sql, statuses) => {
  const { damage, dispatch, getLogs, getState, setStatus } = await openWithStoredLogs()
  await damage(sql)
  await dispatch(loadDailyLog())
  expect(showStatuses(getLogs())).toEqual(statuses)
  expect(getState().dailyLogs.awaitedDays).toBe('all')
  // This gets number 12 even where event 11 is unreadable, because its number still counts as
  // given.
  await setStatus(1, dates[2], '20:00')
  // The backend's logs may already use the lower numbers.
  expect(getState().dailyLogs).toMatchObject({ maxSequenceNo: 12, maxEldSequenceNo: 12 })
  await dispatch(loadDailyLog())
  expect(showStatuses(getLogs())).toEqual([...statuses.slice(0, -1), `${statuses.at(-1)}1`])
})

test.each([
  ['nothing else', 'DELETE FROM dailyLogEvent', ''],
  ['the latest events', 'DELETE FROM dailyLogEvent WHERE sequenceNo < 10', '42'],
])('after all logs are lost, %s is left and recording continues', async (_, sql, statuses) => {
  const { damage, dispatch, getLogs, setStatus } = await openWithStoredLogs()
  for (const id of [1, 2, 3]) await damage(wreck(id))
  await damage(sql)
  await dispatch(loadDailyLog())
  expect(showStatuses(getLogs()).join()).toBe(statuses)
  // With no events left, nothing brings a day back, so the status needs a new log first.
  if (!statuses) await dispatch(maybeCreateDailyLog(dates[2]))
  await setStatus(1, dates[2], '20:00')
  await dispatch(loadDailyLog())
  expect(showStatuses(getLogs())).toEqual([`${statuses}1`])
})

test.each([
  { driver: 'without a backend account', remoteId: null, count: 1 },
  { driver: 'with an account, as the upload does it', remoteId: '7', count: 0 },
])('a new day is stored $count times for a driver $driver', async ({ remoteId, count }) => {
  // Only the date is faked, so timers that the database may wait for still run.
  vi.useFakeTimers({ toFake: ['Date'] })
  const { db, dispatch, getLogs, getState } = await openLogBook()
  dispatch({ type: SET_USER, user: getState().user!.clone({ remoteId }) })
  vi.setSystemTime('2024-03-05T12:00:00-06:00')
  await dispatch(maybeRotateDailyLog())
  // The second call on the same day must not store another row.
  await dispatch(maybeRotateDailyLog())
  vi.useRealTimers()
  const stored = await db.dispatch(tx => tx.executeSql('SELECT id FROM dailyLog'))
  expect(stored.rows).toHaveLength(count)
  const logs = getLogs()
  await dispatch(loadDailyLog())
  expect(getLogs()).toEqual(logs)
})
