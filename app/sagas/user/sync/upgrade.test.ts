/*
 * Checks that statuses recorded before an app update appear exactly once afterwards, in the logs
 * sent to the backend and in the phone's own. A phone records notes while uploads are refused, SQL
 * then rewrites its stored data into the form of version 63, and a phone started on the same
 * folder syncs it. The statements depend on their order: the step to version 64, the changes of
 * the case, then the step to version 63.
 */
import { describeUnsentChanges, markUserAsLoggedOut } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { findDemoDriver } from 'simulation/backend/seed'
import { changeRows } from 'simulation/testing/damage'
import { corruptLogs, corruptResponse, refuse } from 'simulation/testing/faults'
import { getNotes, work } from 'simulation/testing/notes'
import { logIn, startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import { getSentLogs, type Phone } from 'simulation/testing/twoPhones'
import { expect, test } from 'vitest'

/**
 * Sets the payload of the last log to null in responses to the log query. A response without logs
 * stays as it is.
 */
const hideNewest = (server: BackendServer) =>
  corruptResponse(server, 'daily_logs(', ({ viewer }) => {
    const newest = viewer?.daily_logs?.nodes.at(-1)
    if (newest) newest.payload = null
  })

/**
 * Gives one row for each date listed in the awaitedLogs entries. Two statements of toVersion64 use
 * it, so the one that deletes these entries has to come last.
 */
const awaitedDates = `SELECT day.value FROM appState, json_each(appState.value, '$.dates') AS day
  WHERE appState.key LIKE 'awaitedLogs:%'`

/** Version 64 marked each log that was awaited, and kept a row for each missing one. */
const toVersion64 = [
  `INSERT OR IGNORE INTO dailyLog (userId, date) SELECT user.id, value FROM user, (${awaitedDates})`,
  `UPDATE dailyLog SET isIncomplete = 1,
    sourceSequenceNo = (SELECT min(sequenceNo) - 1 FROM dailyLogEvent) WHERE date IN (${awaitedDates})`,
  "DELETE FROM appState WHERE key LIKE 'awaitedLogs:%' AND value LIKE '%dates%'",
]

/** In version 63, events didn't say whether they were sent. */
const toVersion63 = [
  'DROP INDEX ix_dailyLogEvent_unsent',
  'ALTER TABLE dailyLogEvent DROP COLUMN isSent',
  'UPDATE schema SET version = 63',
]
/**
 * Builds SQL that stores one entry per user, such as heldLogs:7 for the user with ID 7. The value
 * is inserted as an SQL expression, so a subquery is evaluated only when the statement runs.
 */
const noteSync = (name: string, value: string) =>
  `INSERT OR REPLACE INTO appState SELECT '${name}:' || id, ${value} FROM user`

/** Marks the events of an incomplete day as uploaded without their log, as earlier releases did. */
function sendEventsAlone({ getState }: Phone, { db }: BackendServer) {
  const { id } = findDemoDriver(db)
  db.logBooks.save({ ...db.getLogBook(id), sequence_no: getState().dailyLogs.maxSequenceNo })
}

const lastNo = '(SELECT max(sequenceNo) FROM dailyLogEvent)'
/**
 * Depends on isIncomplete, which toVersion64 sets, so the changes of a case have to run after it.
 */
const heldDays = `(SELECT json_group_object(date, 0) FROM dailyLog WHERE isIncomplete)`
const knownNo = '(SELECT max(sourceSequenceNo) FROM dailyLog WHERE isIncomplete IS NULL)'
/**
 * If the lowest stored event number is 8, this gives 7.
 */
const freeNo = '(SELECT min(sequenceNo) - 1 FROM dailyLogEvent)'

// Each row holds the name of the case, a function that starts a fault and returns another one to
// stop it, and the extra SQL.
test.each([
  ['not sent', () => () => {}, []],
  [
    'sent without their log',
    corruptLogs,
    [noteSync('dailyLogsSync', lastNo), noteSync('heldLogs', heldDays)],
  ],
  [
    'recorded after numbers that were left free',
    hideNewest,
    [
      noteSync('knownLogs', knownNo),
      noteSync('dailyLogsSync', freeNo),
      'UPDATE dailyLog SET sourceSequenceNo = 0 WHERE isIncomplete',
    ],
  ],
  [
    'recorded while the logs were awaited',
    (server: BackendServer) => refuse(server, 'daily_logs(', 'InternalError'),
    [],
  ],
])(
  'after an update, statuses that were %s appear in the log once',
  async (kind, spoil, changes) => {
    const first = await startLoggedInPhone()
    const { server } = first
    await work(first, 'note 0')
    await first.dispatch(markUserAsLoggedOut())
    // Starts after the first phone has logged out, so that it affects notes 1 and 2 but not note
    // 0.
    const stopUploadFault = refuse(server, 'update_daily_logs', 'InternalError')
    const stopLogFault = spoil(server)
    const before = await startPhoneOf(server)
    await logIn(before)
    await work(before, 'note 1', 1)
    await work(before, 'note 2', 2)
    if (kind === 'sent without their log') sendEventsAlone(before, server)
    await before.end()
    // The faults stop only after the phone has ended. Otherwise it could still upload its notes
    // before its data is rewritten.
    stopLogFault()
    stopUploadFault()
    await changeRows(before.folder, ...toVersion64, ...changes, ...toVersion63)

    const phone = await startPhoneOf(server, before.folder)
    // This sync handles the old notes before note 3 is recorded, and the second one sends note 3.
    await phone.dispatch(forceSync())
    await work(phone, 'note 3', 4)
    await phone.dispatch(forceSync())
    const notes = ['note 0', 'note 1', 'note 2', 'note 3']
    // Whole lists are compared, so a note that is lost, repeated or out of order fails the test.
    expect(getNotes(getSentLogs(server))).toEqual(notes)
    expect(getNotes(phone.getState().dailyLogs.all)).toEqual(notes)
    expect(await phone.dispatch(describeUnsentChanges())).toBe('')
  },
)
