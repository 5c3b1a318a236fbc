/*
 * Checks that duty statuses are neither lost nor doubled when daily logs arrive late, unreadable
 * or not at all, or when the phone's own tables are damaged. Simulated phones share a simulated
 * backend; a test sets a fault, records statuses, syncs or logs out, lifts the fault and syncs
 * again. Each status carries a note, and comparing the notes on both sides shows what has
 * survived. Where a phone is to miss the logs, the fault must be set before the login or sync that
 * would fetch them.
 */
import {
  addEldEvent,
  deleteEldEvent,
  editHeaderFields,
  loadDailyLog,
  updateDailyLogs,
} from 'app/actions/dailyLog'
import {
  continueLogoutAfterFailure,
  describeLostChanges,
  describeUnsentChanges,
  markUserAsLoggedOut,
  resumeAfterFailedLogout,
} from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { DailyLog, ELDEvents } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { findDemoDriver } from 'simulation/backend/seed'
import { holdClock } from 'simulation/testing/clock'
import { changeRows, damageTable } from 'simulation/testing/damage'
import { corruptLogs, corruptResponse, loseResponse, refuse } from 'simulation/testing/faults'
import { getNotes, work } from 'simulation/testing/notes'
import { logIn, startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import {
  changeStatusOn,
  getSentLogs,
  leave,
  type Phone,
  startTwoPhones,
} from 'simulation/testing/twoPhones'
import { expect, test, vi } from 'vitest'

test.each([
  ['with no other phone in between', []],
  ['after work on another phone', ['note 2']],
])(
  'statuses of an unreadable day are uploaded once the day is readable, %s',
  async (_, elsewhere) => {
    const first = await startLoggedInPhone()
    const { server } = first
    await work(first, 'note 0')
    await first.dispatch(markUserAsLoggedOut())
    // The fault starts after the first phone has logged out, so that "note 0" has reached the
    // backend whole and only the second phone meets unreadable logs.
    const stopFault = corruptLogs(first.server)
    const phone = await startPhoneOf(server)
    await logIn(phone)
    await work(phone, 'note 1', 1)
    // The sync may fail while the logs can't be read. The test goes on in both cases, since only
    // the statuses recorded around it matter.
    await phone.dispatch(forceSync()).catch(() => {})
    await work(phone, 'note 1b', 2)
    await expect(phone.dispatch(markUserAsLoggedOut())).rejects.toThrow('were not sent')
    expect(await phone.dispatch(describeUnsentChanges())).toMatch(/• SLEEPER BERTH at/)
    // The driver leaves although two statuses are unsent. They have to stay on this phone, because
    // its next login is expected to upload them.
    await phone.dispatch(continueLogoutAfterFailure())
    stopFault()
    for (const note of elsewhere) {
      await logIn(first)
      await work(first, note)
      await first.dispatch(markUserAsLoggedOut())
    }

    await logIn(phone)
    await phone.dispatch(forceSync())
    // The order follows the time of recording, not of arrival: "note 2" from the other phone
    // reaches the backend before "note 1" and "note 1b", but still comes last.
    const expected = ['note 0', 'note 1', 'note 1b', ...elsewhere]
    const { logs } = server.db.getLogBook(findDemoDriver(server.db).id)
    expect(getNotes(phone.getState().dailyLogs.all)).toEqual(expected)
    expect(getNotes(logs.map(log => DailyLog.fromBackend(log)))).toEqual(expected)
    expect(await phone.dispatch(describeUnsentChanges())).toBe('')
    expect(await phone.dispatch(describeLostChanges())).toBe('')
    await phone.dispatch(markUserAsLoggedOut())
  },
)

interface Node {
  date: string
  payload: object | null
}

// The second value is the day of March whose log gets spoiled. The clock starts on 4 March, so 03
// is the day before the first login and 04 is the day of "note 0". Replacing a node by null keeps
// the length of the list, so the phone meets a hole and not just a shorter list.
test.each<[string, string, (nodes: (Node | null)[], index: number) => unknown]>([
  ['has a wrong field', '03', (nodes, i) => Object.assign(nodes[i]!.payload!, { created_at: '?' })],
  ['is empty', '03', (nodes, i) => Object.assign(nodes[i]!, { payload: null })],
  ['is null', '03', (nodes, i) => nodes.splice(i, 1, null)],
  ['is null and the latest', '04', (nodes, i) => nodes.splice(i, 1, null)],
])('the following days are uploaded even if one log on the backend %s', async (_, day, spoil) => {
  holdClock('2026-03-04T08:00-06:00')
  const first = await startLoggedInPhone()
  const { server } = first
  await work(first, 'note 0')
  await first.dispatch(markUserAsLoggedOut())
  // This fault is not lifted during the test: the spoiled day stays unreadable, and the days after
  // it must go up all the same.
  corruptResponse(server, 'daily_logs(', ({ viewer }) => {
    const nodes: Node[] = viewer?.daily_logs?.nodes ?? []
    const index = nodes.findIndex(({ date }) => date === `2026-03-${day}`)
    // Without that day the index is -1, which splice would take as the last node, so such a
    // response is left as it is.
    if (index >= 0) spoil(nodes, index)
  })
  const phone = await startPhoneOf(server)
  await logIn(phone)
  for (const note of ['note 1', 'note 2', 'note 3']) {
    // This is one day in milliseconds. The three notes fall on 5, 6 and 7 March, and each is
    // synced before the next day starts.
    vi.setSystemTime(Date.now() + 86_400_000)
    await work(phone, note)
    await phone.dispatch(forceSync())
  }
  expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 1', 'note 2', 'note 3'])
})

/** Empties the backend's logs of some days. The list can change later. */
const emptyLogs = (server: BackendServer, days: readonly string[]) =>
  corruptResponse(server, 'daily_logs(', ({ viewer }) => {
    // The array is read again for each response, so a test widens the fault by pushing a date and
    // lifts it by setting the length to 0.
    for (const node of viewer?.daily_logs?.nodes ?? [])
      if (days.includes(node.date)) node.payload = null
  })

const syncLogs = ({ dispatch }: Phone) =>
  dispatch(forceSync([SyncResources.DOWNLOAD_DAILY_LOGS, SyncResources.UPLOAD_DAILY_LOGS]))

test('a day starts as the previous day ended, even if that log arrives late', async () => {
  holdClock('2026-03-04T08:00-06:00')
  const first = await startLoggedInPhone()
  const { server } = first
  await work(first, 'note 0', 2)
  await first.dispatch(markUserAsLoggedOut())
  const emptyDays = ['2026-03-04']
  emptyLogs(server, emptyDays)
  // The second phone starts on 5 March, while the log of 4 March, which ended with status 2, comes
  // without content. It has to open the new day without knowing that status, and to correct the
  // start once the log has arrived.
  vi.setSystemTime(Date.now() + 86_400_000)
  const phone = await startPhoneOf(server)
  await logIn(phone)
  await syncLogs(phone)
  emptyDays.length = 0
  await syncLogs(phone)
  expect(getSentLogs(server).at(-1)).toMatchObject({ date: '2026-03-05', initialDutyStatus: 2 })
})

test('a status of an unreadable day is uploaded later, even if another day was unreadable, too', async () => {
  holdClock('2026-03-04T08:00-06:00')
  const first = await startLoggedInPhone()
  const { server } = first
  await first.dispatch(markUserAsLoggedOut())
  const emptyDays = ['2026-03-04']
  emptyLogs(server, emptyDays)
  const phone = await startPhoneOf(server)
  await logIn(phone)
  await work(phone, 'note 1')
  vi.setSystemTime(Date.now() + 86_400_000)
  await work(phone, 'note 2')
  await syncLogs(phone)
  // A second day becomes unreadable while 4 March is still missing. The phone must not forget the
  // first gap over the new one, or "note 1" would stay behind when all logs can be read again.
  emptyDays.push('2026-03-02')
  await syncLogs(phone)
  emptyDays.length = 0
  await syncLogs(phone)
  expect(getNotes(getSentLogs(server))).toEqual(['note 1', 'note 2'])
})

test('a late upload of a day counts as done, even if the response was lost', async () => {
  const first = await startLoggedInPhone()
  const { server } = first
  await first.dispatch(markUserAsLoggedOut())
  const stopLogFault = corruptLogs(server)
  const phone = await startPhoneOf(server)
  await logIn(phone)
  await work(phone, 'note 1', 1)
  await phone.dispatch(forceSync()).catch(() => {})
  stopLogFault()
  // The backend takes the late upload, but the phone doesn't learn of it and still holds "note 1"
  // as unsent.
  loseResponse(server, 'update_daily_logs')
  await phone.dispatch(forceSync([SyncResources.UPLOAD_DAILY_LOGS])).catch(() => {})
  // Only a download follows, so the status can't simply be sent again. The phone has to recognise
  // its own event in the log that comes back.
  await phone.dispatch(forceSync([SyncResources.DOWNLOAD_DAILY_LOGS]))
  expect(await phone.dispatch(describeUnsentChanges())).toBe('')
})

test('weeks of logs uploaded at once count as complete, even if the response was lost', async () => {
  holdClock('2026-03-01T08:00-06:00')
  const phone = await startLoggedInPhone()
  await workForWeeks(phone)
  const stopFault = loseResponse(phone.server, 'update_daily_logs')
  await phone.dispatch(forceSync()).catch(() => {})
  stopFault()
  await phone.dispatch(forceSync())
  await phone.dispatch(loadDailyLog())
  // The upload covered more days than one download returns. Days that the download can't confirm
  // must not stay awaited, and the logout below must go through.
  expect(phone.getState().dailyLogs.awaitedDays).toEqual([])
  await phone.dispatch(markUserAsLoggedOut())
})

/**
 * Records a status each day while offline, for more days than the backend returns at once. Returns
 * their notes.
 */
async function workForWeeks(phone: Phone) {
  phone.network.isOff = true
  // The clock moves on before each status, so "note 0" falls on the day after the current one: 2
  // March if the test starts on 1 March.
  const notes = Array.from({ length: MaxDaysToSync + 2 }, (_, day) => `note ${day}`)
  for (const [day, note] of notes.entries()) {
    vi.setSystemTime(Date.now() + 86_400_000)
    // Even days get status 4 and odd days status 1, so that no day merely repeats the status of
    // the day before.
    await work(phone, note, day % 2 ? 1 : 4)
  }
  phone.network.isOff = false
  return notes
}

// Both cases store JSON that breaks off. The first relies on the offline days having no row in
// dailyLog yet, so that the newest row is the log before them. The second hits the INIT_LOG event
// of 2 March, which is the day of the first offline note.
test.each([
  [
    'the log before them',
    "UPDATE dailyLog SET eldEvents = '[{' WHERE date = (SELECT max(date) FROM dailyLog)",
  ],
  [
    'the start of the first',
    "UPDATE dailyLogEvent SET payload = '{' WHERE date = '2026-03-02' AND type = 'INIT_LOG'",
  ],
])('weeks of offline days are all uploaded after damage to %s', async (_, damage) => {
  holdClock('2026-03-01T08:00-06:00')
  const phone = await startLoggedInPhone()
  await phone.dispatch(forceSync())
  const notes = await workForWeeks(phone)
  // The phone has to end before its rows are changed. The restart uses the same folder and
  // therefore reads the damaged rows instead of logs that are still in memory.
  await phone.end()
  await changeRows(phone.folder, damage)
  const restarted = await startPhoneOf(phone.server, phone.folder)
  await restarted.dispatch(forceSync())
  expect(getNotes(getSentLogs(phone.server))).toEqual(notes)
})

test('a day damaged here and refused by the backend does not count as uploaded', async () => {
  const phone = await startLoggedInPhone()
  const { folder, server } = phone
  await work(phone, 'note 0')
  await phone.dispatch(forceSync())
  await phone.end()
  // With the events deleted and the newest log cut off, the phone can't rebuild the day of "note
  // 0" by itself. Only the backend still has it, and the refusal below keeps that copy out of
  // reach until the fault is lifted.
  await changeRows(
    folder,
    `DELETE FROM dailyLogEvent`,
    `UPDATE dailyLog SET eldEvents = '[{' WHERE date = (SELECT max(date) FROM dailyLog)`,
  )
  const stopFault = refuse(server, 'daily_logs(', 'InternalError')
  const restarted = await startPhoneOf(server, folder)
  await work(restarted, 'note 1', 1)
  await restarted.dispatch(forceSync()).catch(() => {})
  expect(await restarted.dispatch(describeUnsentChanges())).toMatch(/• OFF DUTY at/)
  await expect(restarted.dispatch(markUserAsLoggedOut())).rejects.toThrow()
  // Unlike the tests that continue the logout, this one keeps the driver logged in, so the sync
  // below runs without a new login.
  await restarted.dispatch(resumeAfterFailedLogout())
  stopFault()
  await restarted.dispatch(forceSync())
  const { logs } = server.db.getLogBook(findDemoDriver(server.db).id)
  expect(getNotes(logs.map(log => DailyLog.fromBackend(log)))).toEqual(['note 0', 'note 1'])
  await restarted.dispatch(markUserAsLoggedOut())
})

test('downloading a damaged day does not undo changes on other days', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, folder, getState, server } = phone
  await dispatch(forceSync())
  // This is the log two places before the newest one. The damage below hits the newest, so the
  // edited header lies on a day that the repair has no reason to touch.
  const { date } = getState().dailyLogs.all.at(-3)!
  await dispatch(editHeaderFields(date, { trailerInfo: 'T-9' }))
  await work(phone, 'note 0')
  // The backend receives the changes, but the phone gets no response.
  const stopFault = loseResponse(server, 'update_daily_logs')
  await dispatch(forceSync()).catch(() => {})
  stopFault()
  await phone.end()
  await changeRows(
    folder,
    `UPDATE dailyLog SET eldEvents = '[{' WHERE date = (SELECT max(date) FROM dailyLog)`,
  )
  const restarted = await startPhoneOf(server, folder)
  // The changes were sent before the damage, but the phone doesn't know that they arrived.
  // Fetching the damaged day again must leave the trailer on the older day as it is and bring back
  // "note 0".
  await restarted.dispatch(forceSync())
  const { byDate, all } = restarted.getState().dailyLogs
  expect([byDate[date].trailerInfo, ...getNotes(all)]).toEqual(['T-9', 'note 0'])
})

// The time of logout decides which log is the newest and so gets emptied. At 05:00 on 5 March it
// is the log of that day: 4 March is readable, "note 1" with status 2 can be deleted, and the day
// ends with the 4 of "note 0". At 22:00 on 4 March it is that day itself: there is nothing to
// delete, and the status stays 2.
test.each([
  ['arrived late, and the previous day was changed', '2026-03-05T05:00:00-06:00', 4],
  ['was started while the previous log was missing', '2026-03-04T22:00:00-06:00', 2],
])(
  'a day starts with the last status of the previous day, even if it %s',
  async (_, logoutTime, status) => {
    holdClock('2026-03-04T21:00:00-06:00')
    const first = await startLoggedInPhone()
    const { server } = first
    await work(first, 'note 0')
    await work(first, 'note 1', 2)
    vi.setSystemTime(Date.parse(logoutTime))
    await first.dispatch(markUserAsLoggedOut())
    vi.setSystemTime(Date.parse('2026-03-05T06:00:00-06:00'))
    const stopFault = corruptResponse(server, 'daily_logs(', ({ viewer }) => {
      const newest = viewer?.daily_logs?.nodes.at(-1)
      // Only the date is left in the payload, so the phone can tell which day it is missing.
      if (newest) newest.payload = { date: newest.payload.date }
    })
    const phone = await startPhoneOf(server)
    await logIn(phone)
    // In the second case the log of 4 March may be missing or lack the event. The defaults then
    // leave nothing to find, and the deletion is skipped.
    const { eldEvents = [], date } = phone.getState().dailyLogs.byDate['2026-03-04'] ?? {}
    const changed = eldEvents.find(event => event.annotation === 'note 1')
    if (changed) await phone.dispatch(deleteEldEvent(changed.sequenceNo!, date!))
    stopFault()
    await phone.dispatch(forceSync())

    const { logs } = server.db.getLogBook(findDemoDriver(server.db).id)
    const [before, day] = logs.slice(-2).map(log => DailyLog.fromBackend(log))
    expect(day.initialDutyStatus).toBe(status)
    // An equal status is not enough: the history that the day starts from must match the one
    // computed at the end of the previous day.
    expect(day.initialDSHistory).toEqual(before.computeDSHistory())
  },
)

test('a late correction does not affect an event from another phone with the same number', async () => {
  holdClock('2026-03-04T08:00-06:00')
  const first = await startLoggedInPhone()
  await first.dispatch(markUserAsLoggedOut())
  const stopFault = corruptLogs(first.server)
  const phone = await startPhoneOf(first.server)
  await logIn(phone)
  await work(phone, 'note 1', 1)
  const { activeEldEvents, date } = phone.getState().dailyLogs.today!
  const eventDateTime = Temporal.Instant.from('2026-03-04T08:00-06:00')
  const status = activeEldEvents.at(-1)!.clone({ eventDateTime })
  // The correction replaces the status by a copy that names the deleted event as its source. Until
  // the logs can be read, both steps exist only on this phone.
  const correct = updateDailyLogs(updater => {
    const { sequenceNo } = status
    updater.deleteEldEvent(date, sequenceNo!)
    updater.addEldEvent(date, status.clone({ annotation: 'note 2', sourceSequenceNo: sequenceNo }))
  })
  await phone.dispatch(correct)
  await phone.dispatch(forceSync()).catch(() => {})
  await expect(phone.dispatch(markUserAsLoggedOut())).rejects.toThrow('were not sent')
  await phone.dispatch(continueLogoutAfterFailure())
  stopFault()
  await logIn(first)
  // The other phone knows nothing of the correction and records a status for the same moment. When
  // the held correction is applied at the next login, its deletion must not hit this event. So
  // "note 3" remains, and the status that could not be kept is reported as lost.
  const again = updateDailyLogs(updater => {
    updater.addEldEvent(date, status.clone({ annotation: 'note 3' }))
  })
  await first.dispatch(again)
  await first.dispatch(markUserAsLoggedOut())

  await logIn(phone)
  expect(getNotes(phone.getState().dailyLogs.all)).toEqual(['note 3'])
  expect(await phone.dispatch(describeLostChanges())).toMatch(/• OFF DUTY at/)
})

test('a deletion made before the logs arrive does not affect entries from another phone', async () => {
  const first = await startLoggedInPhone()
  const { server } = first
  await first.dispatch(markUserAsLoggedOut())
  const phone = await startPhoneOf(server)
  await logIn(phone)
  const stopUploadFault = refuse(server, 'update_daily_logs', 'InternalError')
  await work(phone, 'note 1', 1)
  // These events are read before the other phone goes on, so the number used for the deletion
  // below belongs to "note 1".
  const { activeEldEvents, date } = phone.getState().dailyLogs.today!
  await expect(phone.dispatch(markUserAsLoggedOut())).rejects.toThrow()
  await phone.dispatch(continueLogoutAfterFailure())
  stopUploadFault()
  await logIn(first)
  await work(first, 'note 2', 2)
  await first.dispatch(markUserAsLoggedOut())

  // The phone logs in without getting the logs, so it can't know yet of "note 2". The deletion may
  // only remove its own entry, even if the other phone's event has the same number.
  const stopFault = refuse(server, 'daily_logs(', 'InternalError')
  await logIn(phone).catch(() => {})
  await phone.dispatch(deleteEldEvent(activeEldEvents.at(-1)!.sequenceNo!, date))
  stopFault()
  await phone.dispatch(forceSync())
  expect(getNotes(phone.getState().dailyLogs.all)).toEqual(['note 2'])
})

test('a drive that another phone has left open ends, even if its log arrives late', async () => {
  const first = await startLoggedInPhone()
  const { server } = first
  const { currentVehicleInstanceId: vehicleInstanceId, date } = first.getState().dailyLogs.today!
  const eventDateTime = Temporal.Now.instant()
  // Event code 3 of a duty status change means driving.
  const values = { eventCode: 3, eventRecordOrigin: 1, eventDateTime, vehicleInstanceId }
  await first.dispatch(addEldEvent(new ELDEvents.DutyStatusChange(values), date))
  await first.dispatch(forceSync())
  // The phone ends without a logout, which leaves the drive open in the log on the backend.
  await first.end()

  const stopFault = refuse(server, 'daily_logs(', 'InternalError')
  const phone = await startPhoneOf(server)
  await logIn(phone)
  stopFault()
  await phone.dispatch(forceSync())
  // Status 4 is on duty, not driving. The test polls because the drive may be closed only after
  // the sync has resolved.
  await expect.poll(() => phone.getState().dailyLogs.today!.currentDutyStatus).toBe(4)
})

test('an event whose number the backend has already passed is uploaded under a new one', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, getState, server } = phone
  await work(phone, 'note 1')
  await dispatch(forceSync())
  // Make the backend skip some event numbers. None of the logs that it returns shows this.
  const { id } = findDemoDriver(server.db)
  const book = server.db.getLogBook(id)
  // If the backend had counted up to 10, it now stands at 15, while the phone would give 11 next.
  // "note 2" must therefore get a higher number, and both sides must still end up with each note
  // once.
  server.db.logBooks.save({ ...book, sequence_no: book.sequence_no + 5 })
  await work(phone, 'note 2', 1)
  await dispatch(forceSync())
  await work(phone, 'note 3', 2)
  await dispatch(forceSync())
  const { logs } = server.db.getLogBook(id)
  const notes = ['note 1', 'note 2', 'note 3']
  expect(getNotes(logs.map(log => DailyLog.fromBackend(log)))).toEqual(notes)
  expect(getNotes(getState().dailyLogs.all)).toEqual(notes)
  expect(getState().dailyLogs.awaitedDays).toEqual([])
})

test('a phone with damaged logs replaces no logs from other phones after weeks off', async () => {
  holdClock('2026-03-04T08:00-06:00')
  const { phone, other, server } = await startTwoPhones()
  await changeStatusOn(other, 'note 1')
  // The second phone comes back 17 days after "note 1" was recorded on the other one.
  holdClock('2026-03-21T08:00-06:00')
  await logIn(phone)
  await work(phone, 'note 2')
  await phone.dispatch(forceSync())
  await phone.end()
  await damageTable(phone.folder, 'dailyLog')

  // Offline, the phone can't refill its damaged table from the backend before the driver leaves.
  // The statuses recorded afterwards must be added to the logs of both phones, not put in their
  // place.
  const restarted = await startPhoneOf(server, phone.folder, { isOff: true })
  await leave(restarted)
  restarted.network.isOff = false
  await changeStatusOn(restarted, 'note 3')
  await changeStatusOn(restarted, 'note 4')
  expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 1', 'note 2', 'note 3', 'note 4'])
})

test('a day from before weeks off is still uploaded if its log is lost', async () => {
  holdClock('2026-03-04T08:00-06:00')
  const phone = await startLoggedInPhone()
  const { folder, server } = phone
  await work(phone, 'note 0')
  await phone.dispatch(forceSync())
  phone.network.isOff = true
  await work(phone, 'note 1')
  await phone.end()
  holdClock('2026-03-26T08:00-06:00')
  // Only the newest row of dailyLog goes. The table dailyLogEvent is left alone, and "note 1",
  // which was recorded offline, has to be recovered from what remains.
  await changeRows(folder, 'DELETE FROM dailyLog WHERE date = (SELECT max(date) FROM dailyLog)')
  await damageTable(folder, 'carrier')

  // The second round starts from what the first one has stored, so it also shows that the recovery
  // lasts and sends nothing twice.
  for (const note of ['note 2', 'note 3']) {
    const restarted = await startPhoneOf(server, folder)
    await work(restarted, note)
    await restarted.dispatch(forceSync())
    await restarted.end()
  }
  expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 1', 'note 2', 'note 3'])
})

test('a log from before weeks off that damage has deleted is restored before new events', async () => {
  holdClock('2026-03-04T08:00-06:00')
  const phone = await startLoggedInPhone()
  const { folder, server } = phone
  await work(phone, 'note 0')
  await phone.dispatch(forceSync())
  await phone.end()
  holdClock('2026-03-26T08:00-06:00')
  const tables = ['dailyLog', 'dailyLogEvent']
  // Here the events of the day are deleted together with its log, so "note 0" can only come back
  // from the backend.
  await changeRows(folder, ...tables.map(table => `DELETE FROM ${table} WHERE date = '2026-03-04'`))
  await damageTable(folder, 'carrier')

  const restarted = await startPhoneOf(server, folder)
  await work(restarted, 'note 1')
  await restarted.dispatch(forceSync())
  expect(getNotes(restarted.getState().dailyLogs.all)).toEqual(['note 0', 'note 1'])
  const numbers = getSentLogs(server).flatMap(log => log.eldEvents.map(event => event.sequenceNo))
  // A set drops duplicates, so equal sizes mean that no number was given twice. That would happen
  // if "note 1" were numbered before the old log is back.
  expect(new Set(numbers).size).toBe(numbers.length)
})

test('logs without their dates do not replace an older day that both phones changed', async () => {
  holdClock('2026-03-04T08:00-06:00')
  const { phone, other, server } = await startTwoPhones()
  await logIn(phone)
  phone.network.isOff = true
  await work(phone, 'note 1')
  await leave(phone)
  await changeStatusOn(other, 'note 2')
  holdClock('2026-03-26T08:00-06:00')
  phone.network.isOff = false
  const stopFault = corruptResponse(server, 'daily_logs(', ({ viewer }) => {
    // The nodes still arrive, but nothing in them tells their day. The phone must not conclude
    // from this that the backend has no log of 4 March and send its own in its place.
    for (const log of viewer?.daily_logs?.nodes ?? []) log.payload = log.date = null
  })
  await logIn(phone)
  stopFault()
  await phone.dispatch(forceSync())
  // The notes are sorted because it only matters that all three have survived, not in which order
  // they lie in the log.
  expect(getNotes(getSentLogs(server)).sort()).toEqual(['note 0', 'note 1', 'note 2'])
})
