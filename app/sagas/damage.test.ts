/*
 * Checks that drivers keep or regain their logs when the phone's storage is damaged or full. Most
 * tests record notes on a simulated phone, end it, change the files in its folder and start a new
 * phone on that folder. The notes show what survived: one helper reads them from the phone's
 * store, the other syncs first and then reads them from the simulated backend. The phone has to
 * end before its files are changed, so that the next start meets the damage.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { maybeCreateDailyLog } from 'app/actions/dailyLog'
import { setCurrentDutyStatus } from 'app/actions/eld'
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { forceSync, needsSync } from 'app/actions/sync'
import { formatInstant } from 'app/core/time/instant'
import { BackendError } from 'app/models/BackendError'
import { EventRecordStatus } from 'app/models/log/eldEventCodes'
import { LogDate } from 'app/models/log/LogDate'
import { AppDatabase } from 'app/services/localStorage/AppDatabase'
import { demoDriver } from 'simulation/backend/seed'
import type { UploadedLog } from 'simulation/backend/tables'
import { advanceTime, startClock } from 'simulation/testing/clock'
import { changeRows, damageSecrets, damageTable, databasePath } from 'simulation/testing/damage'
import { startPhone, startPhoneWithDriver } from 'simulation/testing/phone'
import { expect, test } from 'vitest'

type Phone = Awaited<ReturnType<typeof startPhone>>

/**
 * The note identifies the recorded event later, so each call within a test uses a different one.
 */
const record = ({ dispatch }: Phone, note: string) =>
  dispatch(setCurrentDutyStatus(4, true, note, 'Depot'))

/**
 * Events without an annotation add nothing to the list, and the order of the logs and their events
 * is kept.
 */
const getNotes = ({ getState }: Phone) =>
  getState().dailyLogs.all.flatMap(log =>
    log.activeEldEvents.flatMap(event => event.annotation ?? []),
  )

/** Uploads everything from the phone, then returns the notes that the backend has. */
async function getRemoteNotes({ backend, dispatch, getState }: Phone) {
  // The sync makes this more than a read: whatever was recorded before the call is on the backend
  // afterwards. Tests rely on this to separate notes that were sent from notes that exist only on
  // the phone.
  await dispatch(forceSync())
  const { logs } = await backend.getDailyLogs(getState().user!.accessToken!, 16, 0)
  const events = (logs as UploadedLog[]).flatMap(log => log.eld_events ?? [])
  // Leaves out records that are no longer active, to match the active events that the phone's
  // notes come from.
  return events.flatMap(({ annotation, event_record_status }) =>
    event_record_status === EventRecordStatus.Active ? (annotation ?? []) : [],
  )
}

test('a driver whose secrets are lost keeps the logs and logs in again once online', async () => {
  const before = await startPhoneWithDriver()
  await record(before, 'before')
  const notes = getNotes(before)
  await before.end()
  // Only the secrets are damaged. The database with the logs stays as it was, so the notes must
  // still be there after the start.
  damageSecrets(before.folder, 'appInstall', 'driver')

  const phone = await startPhone(before.folder)
  const { dispatch, getState } = phone
  expect(getNotes(phone)).toEqual(notes)
  await record(phone, 'after')
  await expect(dispatch(forceSync())).rejects.toMatchObject({ code: 'InvalidClientCredentials' })
  // Polls, because the flag may be set only after the sync has been rejected.
  await expect.poll(() => getState().notifications.autoLogoutFlag).toBe(true)

  await dispatch(login({ ...demoDriver, force: true }))
  await dispatch(markUserAsLoggedIn())
  // The note recorded without valid credentials has to survive the new login, and the next line
  // checks that it is uploaded too.
  expect(getNotes(phone)).toEqual([...notes, 'after'])
  expect(await getRemoteNotes(phone)).toEqual([...notes, 'after'])
})

test.each(['appState', 'carrier', 'user', 'dailyLog', 'dailyLogEvent'])(
  'a database that has lost its table %s is rebuilt, and the driver is notified',
  async table => {
    const before = await startPhoneWithDriver()
    await record(before, 'sent')
    // From here on the backend has this note, so it can come back even if the phone loses it. The
    // note recorded after the damage exists only on the phone until the next sync.
    const sent = await getRemoteNotes(before)
    await before.end()
    await damageTable(before.folder, table)

    const phone = await startPhone(before.folder)
    const { dispatch, getState } = phone
    expect(getState().user).toMatchObject({ isLoggedIn: true, email: demoDriver.email })
    await record(phone, 'offline')
    const toasts = getState().notifications.toastNotifications.map(({ type }) => type)
    expect(toasts).toContain('storageDamaged')
    dispatch(needsSync())
    expect(await getRemoteNotes(phone)).toEqual([...sent, 'offline'])
    expect(getNotes(phone)).toEqual([...sent, 'offline'])
  },
)

test('a driver whose log has lost its trucks can still record', async () => {
  const before = await startPhoneWithDriver()
  await record(before, 'before')
  await before.dispatch(forceSync())
  await before.end()
  // A lone brace is not valid JSON, so the vehicles can't be parsed, while the other columns of
  // each log keep their values.
  await changeRows(before.folder, "UPDATE dailyLog SET vehicles = '{'")

  const phone = await startPhone(before.folder)
  await record(phone, 'after')
  // Looks at the last two notes only, so earlier ones don't affect the result.
  expect(getNotes(phone).slice(-2)).toEqual(['before', 'after'])
})

test('a driver whose whole database is unreadable gets the logs back by logging in again', async () => {
  const before = await startPhoneWithDriver()
  await record(before, 'sent')
  const sent = await getRemoteNotes(before)
  await before.end()
  const path = databasePath(before.folder)
  // The first page describes the tables.
  writeFileSync(path, readFileSync(path).fill(0, 0, 4096))

  const phone = await startPhone(before.folder)
  // Unlike the loss of a single table, this takes the account along, so the driver has to log in
  // before recording.
  expect(phone.getState().user).toBeNull()
  await phone.dispatch(login({ ...demoDriver, force: true }))
  await phone.dispatch(markUserAsLoggedIn())
  await record(phone, 'after')
  expect(await getRemoteNotes(phone)).toEqual([...sent, 'after'])
  expect(getNotes(phone)).toEqual([...sent, 'after'])
})

/** Fails every write until `makeRoom` is called. */
class FullDatabase extends AppDatabase {
  override async runMigrations() {
    const version = await super.runMigrations()
    // Comes after the migrations, which may need to write. From then on SQLite rejects writes on
    // this connection but still answers reads.
    await this.executeSql('PRAGMA query_only=1')
    return version
  }
  makeRoom = () => this.executeSql('PRAGMA query_only=0')
}

test('a driver whose phone is full still has the logs, and the new day starts once there is room', async () => {
  const before = await startPhoneWithDriver()
  await record(before, 'before')
  const { all, today } = before.getState().dailyLogs
  await before.end()
  // Makes the app save its version again, as after an update.
  await changeRows(before.folder, "DELETE FROM appState WHERE key = 'lastRun'")

  // One hour after the end of the last log, so the app starts on a day that has no log yet and
  // can't store a new one.
  startClock(formatInstant(today!.endTime.add({ hours: 1 })))
  const db = new FullDatabase('appdata.db')
  const phone = await startPhone(before.folder, { db })
  const { dispatch, getState } = phone
  // The dates match those from before the restart, so the day that couldn't be stored must not
  // show up in the list.
  expect(getState().dailyLogs.all.map(log => log.date)).toEqual(all.map(log => log.date))
  expect(getNotes(phone)).toEqual(getNotes(before))
  const getToasts = () => getState().notifications.toastNotifications.map(({ type }) => type)
  await expect.poll(getToasts).toContain('notRecorded')
  // The sync may fail or succeed here. What counts is that no failure becomes the fatal error
  // checked below.
  await dispatch(forceSync()).catch(() => {})
  await advanceTime({ seconds: 1 })
  expect(getState().app.fatalError).toBeNull()

  await db.makeRoom()
  // No action is dispatched after making room. The app has to notice by itself, within 20
  // simulated seconds, that it can write again.
  await advanceTime({ seconds: 20 })
  expect(getToasts()).not.toContain('notRecorded')
  expect(getState().dailyLogs.today!.date > today!.date).toBe(true)
  await record(phone, 'after')
  expect(getNotes(phone)).toContain('after')
})

/**
 * Counts back from the newest log: 0 is today's and 1 is yesterday's. The start time becomes text
 * that is no time, and both JSON columns are cut short. The date stays intact, so a second
 * statement still finds the right row after the first has run.
 */
const wreck = (
  day: number,
) => `UPDATE dailyLog SET startTime = 'x', vehicles = '[{', eldEvents = '['
  WHERE id = (SELECT id FROM dailyLog ORDER BY date DESC LIMIT 1 OFFSET ${day})`

/**
 * Takes the place of the backend's download, so that each request for logs fails.
 */
const loseAnswer = async () => {
  throw new BackendError(BackendError.InternalError)
}

test.each([
  ['yesterday', wreck(1), false],
  ['today', wreck(0), false],
  ['both', `${wreck(0)};${wreck(1)}`, false],
  ['yesterday, while the backend sends no logs', wreck(1), true],
  ['today, while the backend sends no logs', wreck(0), true],
])(
  'a damaged log shows what can be read and is complete again after a sync: %s',
  async (_, sql, isRefused) => {
    const before = await startPhoneWithDriver()
    await record(before, 'sent')
    const sent = await getRemoteNotes(before)
    await record(before, 'first')
    await before.end()
    // The case with both days holds two statements. Neither contains a semicolon itself, so the
    // split cuts only between them.
    await changeRows(before.folder, ...sql.split(';'))

    const phone = await startPhone(before.folder)
    const { backend, dispatch, getState } = phone
    await record(phone, 'second')
    // The first note was never uploaded, so the phone alone can supply it. Sent notes may still be
    // missing before the sync, hence the loose comparison.
    expect(getNotes(phone)).toEqual(expect.arrayContaining(['first', 'second']))
    const { getDailyLogs } = backend
    if (isRefused) {
      backend.getDailyLogs = loseAnswer
      await dispatch(forceSync()).catch(() => {})
      // Recorded between two failed syncs, to show that a log still waiting for its download
      // accepts new events and keeps them.
      await record(phone, 'third')
      await dispatch(forceSync()).catch(() => {})
      backend.getDailyLogs = getDailyLogs
    }
    const notes = [...sent, 'first', 'second', ...(isRefused ? ['third'] : [])]
    dispatch(needsSync())
    expect(await getRemoteNotes(phone)).toEqual(notes)
    expect(getNotes(phone)).toEqual(notes)
    expect(getState().dailyLogs.awaitedDays).toEqual([])
    const { all } = getState().dailyLogs
    await phone.end()
    // A fresh start reads from the database again, which proves that the repair was stored.
    // Comparing the number of events also reveals duplicates without a note.
    const restarted = await startPhone(before.folder)
    expect(getNotes(restarted)).toEqual(notes)
    expect(restarted.getState().dailyLogs.all.map(log => log.eldEvents.length)).toEqual(
      all.map(log => log.eldEvents.length),
    )
  },
)

test.each([
  ['from the past', 2],
  ['created while the clock was ahead', -1],
])('a log %s is downloaded again after damage has deleted it', async (_, index) => {
  const before = await startPhoneWithDriver()
  await record(before, 'today')
  const { date } = before.getState().dailyLogs.today!
  await before.dispatch(maybeCreateDailyLog(LogDate.offset(date, 1)))
  // Called only for its upload, so that the backend has both logs before they are lost.
  await getRemoteNotes(before)
  const getDates = ({ getState }: typeof before) => getState().dailyLogs.all.map(({ date }) => date)
  const dates = getDates(before)
  await before.end()
  // Index 2 is the third log in the list. Index -1 is the last, which is the log created above for
  // the day after today.
  const lost = dates.at(index)
  const tables = ['dailyLog', 'dailyLogEvent']
  await changeRows(
    before.folder,
    ...tables.map(table => `DELETE FROM ${table} WHERE date = '${lost}'`),
  )
  // Deleted rows leave a valid database behind. The lost table is damage that the app notices, as
  // the test of lost tables shows.
  await damageTable(before.folder, 'carrier')

  const phone = await startPhone(before.folder)
  phone.dispatch(needsSync())
  await phone.dispatch(forceSync())
  expect(getDates(phone)).toEqual(dates)
})
