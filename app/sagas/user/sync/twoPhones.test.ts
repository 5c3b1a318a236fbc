/*
 * Checks what becomes of a driver's daily logs when two simulated phones share one simulated
 * backend while requests fail or the network is off. A test typically logs in on one phone under a
 * fault or before going offline, makes entries, lets the other phone change the same logs, then
 * ends the fault and syncs. The outcome is read from the logs at the backend, often as a list of
 * notes, and from the text about lost changes. The fault helpers return a function that ends the
 * fault, so the order of faults, logins, clock steps and network switches decides what a phone
 * knows at each moment.
 */
import {
  addEldEvent,
  deleteEldEvent,
  editHeaderFields,
  loadDailyLog,
  updateDailyLogs,
} from 'app/actions/dailyLog'
import { certifyDailyLog } from 'app/actions/eld'
import { describeLostChanges, markUserAsLoggedOut } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { type ELDEvent, ELDEvents } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { holdClock } from 'simulation/testing/clock'
import { corruptLogs, corruptResponse, loseResponse, refuse } from 'simulation/testing/faults'
import { getNotes, work } from 'simulation/testing/notes'
import { logIn, startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import {
  changeStatusOn,
  getSentLogs,
  leave,
  type Phone,
  record,
  returnTo,
  sign,
  startTwoPhones,
} from 'simulation/testing/twoPhones'
import { expect, test, vi } from 'vitest'

const refuseLogs = (server: BackendServer) => refuse(server, 'daily_logs(', 'InternalError')

/**
 * Fixes the count at two, so that the tables below can pass this helper and `refuseLogs` alike as
 * `spoil(server)`.
 */
const corruptTwoLogs = (server: BackendServer) => corruptLogs(server, 2)

/** Makes the backend return nothing of today's log, not even its date. */
const hideToday = (server: BackendServer) =>
  corruptResponse(server, 'daily_logs(', ({ viewer }) => {
    // Looked up anew for each response, so the hidden day follows the newest log at the backend.
    // At least one log must have been sent by then.
    const { date } = getSentLogs(server).at(-1)!
    for (const log of viewer?.daily_logs?.nodes ?? []) {
      if (log.payload.date === date) log.payload = null
    }
  })

// The first phone loses the driver, returns without receiving any logs, and works on two days that
// the backend has never seen.
test('days that the backend lacks are created when the logs finally arrive', async () => {
  holdClock('2026-03-04T21:00:00-06:00')
  const phone = await startLoggedInPhone()
  const { dispatch, getState, server } = phone
  const other = await startPhoneOf(server)
  await changeStatusOn(other, 'note 1')

  // The logout creates this day's log before the driver comes back.
  vi.setSystemTime(Date.parse('2026-03-05T06:00:00-06:00'))
  // The sync may fail because this phone has to give up the driver. The rejection is ignored, as
  // the next line checks the outcome that matters.
  await dispatch(forceSync(Object.values(SyncResources))).catch(() => {})
  // Polls because the logout need not be complete when the sync settles. Logging in before that
  // would mix the two sessions.
  await expect.poll(() => getState().user!.isLoggedIn).toBe(false)
  // Set after the logout and before the login, so that the login and the entries that follow have
  // to manage without the backend's logs.
  const stopFault = refuseLogs(server)
  await logIn(phone)
  await work(phone, 'note 2')
  await dispatch(editHeaderFields('2026-03-05', { trailerInfo: 'T-9' }))
  vi.setSystemTime(Date.parse('2026-03-07T06:00:00-06:00'))
  await work(phone, 'note 3', 2)
  stopFault()
  await dispatch(forceSync())

  // The last three logs skip 6 March: a day on which nothing was entered gets no log of its own.
  const logs = getSentLogs(server).slice(-3)
  expect(logs.map(log => [log.date, ...getNotes([log])])).toEqual([
    ['2026-03-04', 'note 1'],
    ['2026-03-05', 'note 2'],
    ['2026-03-07', 'note 3'],
  ])
  // The trailer was edited on 5 March only. The log of 7 March takes it over, while 4 March keeps
  // its earlier value.
  expect(logs.map(log => log.trailerInfo)).toEqual(['53-118', 'T-9', 'T-9'])
  expect(await dispatch(describeLostChanges())).toBe('')
})

test('a day whose first upload got no response counts as complete', async () => {
  holdClock('2026-03-04T21:00:00-06:00')
  const phone = await startLoggedInPhone()
  const { dispatch, getState, server } = phone
  await dispatch(forceSync())
  vi.setSystemTime(Date.parse('2026-03-05T06:00:00-06:00'))
  await work(phone, 'note 1')
  const stopFault = loseResponse(server, 'update_daily_logs')
  // The sync fails on the phone although the backend has stored the log, which the notes below
  // confirm.
  await expect(dispatch(forceSync())).rejects.toThrow()
  stopFault()
  // Asks for the download alone. The day must stop being awaited because the backend turns out to
  // have it, not because a second upload succeeds.
  await dispatch(forceSync([SyncResources.DOWNLOAD_DAILY_LOGS]))
  expect(getNotes(getSentLogs(server))).toEqual(['note 1'])
  expect(getState().dailyLogs.awaitedDays).toEqual([])
})

test('a day is inserted between those of another phone', async () => {
  holdClock('2026-03-04T21:00:00-06:00')
  const { phone, other, server } = await startTwoPhones()
  vi.setSystemTime(Date.parse('2026-03-05T06:00:00-06:00'))
  const stopFault = refuseLogs(server)
  await logIn(phone)
  await work(phone, 'note 1', 2)
  await leave(phone)
  stopFault()
  vi.setSystemTime(Date.parse('2026-03-06T06:00:00-06:00'))
  await changeStatusOn(other, 'note 2')

  await logIn(phone)
  await phone.dispatch(forceSync())
  const logs = getSentLogs(server).slice(-3)
  // 6 March was written by the other phone, but it has to start with status 2, which 'note 1' set
  // on 5 March. Inserting a day therefore also changes the start of the day after it.
  expect(logs.map(log => [log.date, log.initialDutyStatus, ...getNotes([log])])).toEqual([
    ['2026-03-04', expect.anything(), 'note 0'],
    ['2026-03-05', 4, 'note 1'],
    ['2026-03-06', 2, 'note 2'],
  ])
})

// Header fields are merged one by one. The newer trailer 'T-2' wins, but 'BOL 1' survives because
// the other phone never entered a shipping value.
test.each([
  ['no log arrived', refuseLogs],
  ['the log was invalid', corruptTwoLogs],
])('a trailer entered while %s does not replace a newer one', async (_, spoil) => {
  const { phone, other, server } = await startTwoPhones()
  const stopFault = spoil(server)
  await logIn(phone)
  // Today's log has to exist on the phone even when the login got no usable log, or there would be
  // nothing to edit.
  const { date } = phone.getState().dailyLogs.today!
  const header = { trailerInfo: 'T-1', shippingInfo: 'BOL 1' }
  await phone.dispatch(editHeaderFields(date, header))
  await leave(phone)
  stopFault()
  await logIn(other)
  await other.dispatch(editHeaderFields(date, { trailerInfo: 'T-2' }))
  await other.dispatch(markUserAsLoggedOut())

  await logIn(phone)
  await phone.dispatch(forceSync())
  const expected = { trailerInfo: 'T-2', shippingInfo: 'BOL 1' }
  expect(getSentLogs(server).at(-1)).toMatchObject(expected)
  // Drops the first two lines of the text and keeps the entries. Comparing the whole array proves
  // that the trailer is the only loss reported, so the shipping value isn't listed.
  const lost = (await phone.dispatch(describeLostChanges())).split('\n').slice(2)
  expect(lost).toEqual([expect.stringMatching(/^• Trailer of/)])
})

// The first column is more than a title: the test searches it for 'before' and 'after' to decide
// when the other phone deletes an event. Rewording a row can silently change what it tests.
test.each([
  ['nothing', true],
  ['the day before the login', false],
  ['the day after the logout', false],
])(
  'a signature counts only if no other phone changes the day (changed: %s)',
  async (changed, counts) => {
    holdClock('2026-03-04T21:00:00-06:00')
    const { phone, other, server } = await startTwoPhones()
    await logIn(phone)
    await phone.dispatch(markUserAsLoggedOut())
    const { activeEldEvents, currentVehicle: vehicle, date } = phone.getState().dailyLogs.today!
    // The latest duty status of the day, picked before anything changes. Deleting it is the change
    // that should make the signature void.
    const last = activeEldEvents.findLast(event => event.eventType === 1)!
    // One complete stay on the other phone. It always adds a status on the current day, but
    // touches the signed day only if `isChanging` is true.
    const use = async (isChanging: boolean) => {
      await logIn(other)
      if (isChanging) await other.dispatch(deleteEldEvent(last.sequenceNo!, date))
      await work(other, 'note 1')
      await other.dispatch(markUserAsLoggedOut())
    }
    vi.setSystemTime(Date.parse('2026-03-05T06:00:00-06:00'))
    // Here the change precedes the login. As the logs are refused during that login, the driver
    // signs a version of the day that is already outdated.
    if (changed.includes('before')) await use(true)
    const stopFault = refuseLogs(server)
    await logIn(phone)
    // Signs 4 March on 5 March, from the phone's own copy of the day.
    await phone.dispatch(certifyDailyLog(date, 'image', { vehicleType: 'dailyLog', vehicle }))
    await leave(phone)
    stopFault()
    // The first phone that uploads this day notes that the previous one wasn't signed.
    vi.setSystemTime(Date.parse('2026-03-05T08:00:00-06:00'))
    // Runs in all three cases. For 'nothing' and 'before' it adds a status to 5 March only, which
    // must not affect the signature of 4 March.
    await use(changed.includes('after'))

    await logIn(phone)
    expect(phone.getState().dailyLogs.byDate[date].isSigned).toBe(counts)
    const lost = await phone.dispatch(describeLostChanges())
    // The driver is told about the signature exactly when it no longer counts. A silent loss or a
    // needless warning would both fail here.
    expect(lost.includes('• Signature of')).toBe(!counts)
  },
)

test('a signature undone by a later status stays undone if another phone has that status, too', async () => {
  holdClock('2026-03-04T09:00:00-06:00')
  const { phone, other, server } = await startTwoPhones()
  const { date } = phone.getState().dailyLogs.today!
  // Computed while the clock still shows 4 March, which gives 10:00 on that day. After the next
  // clock step it would fall on 5 March, outside the log it is added to.
  const eventDateTime = Temporal.Now.instant().add({ hours: 1 })
  const rest = new ELDEvents.DutyStatusChange({ eventCode: 1, eventRecordOrigin: 2, eventDateTime })
  vi.setSystemTime(Date.parse('2026-03-05T09:00:00-06:00'))
  await logIn(phone)
  // Switched off only after the login, which needs the backend. What follows stays on this phone
  // until the network returns.
  phone.network.isOff = true
  await sign(phone, date)
  // Added after signing, so it undoes the signature.
  await phone.dispatch(addEldEvent(rest, date))
  vi.setSystemTime(Date.now() + 60_000)
  await logIn(other)
  // The same status reaches the backend from the other phone first. When the logs are merged, this
  // phone's status may look like no change at all, yet the signature must not come back.
  await other.dispatch(addEldEvent(rest, date))
  await other.dispatch(markUserAsLoggedOut())

  phone.network.isOff = false
  await returnTo(phone)
  expect(getSentLogs(server).find(log => log.date === date)!.isSigned).toBe(false)
})

test('a signature stays on record even if the logout has undone it', async () => {
  holdClock('2026-03-04T21:00:00-06:00')
  const { phone, other, server } = await startTwoPhones()
  await logIn(phone)
  phone.network.isOff = true
  await sign(phone, '2026-03-04')
  await leave(phone)
  vi.setSystemTime(Date.now() + 60_000)
  await logIn(other)
  await other.dispatch(markUserAsLoggedOut())

  phone.network.isOff = false
  await logIn(phone)
  await phone.dispatch(forceSync())
  const { activeEldEvents, isSigned } = getSentLogs(server).at(-1)!
  // The signature event and the flag are separate: the event has to be uploaded exactly once,
  // while `isSigned` stays false because the day changed after signing.
  expect(activeEldEvents.filter(event => event.eventType === 4)).toHaveLength(1)
  expect(isSigned).toBe(false)
})

test.each([
  ['no log arrives', refuseLogs],
  ['the log is invalid', corruptTwoLogs],
])('a status stays if its note is corrected while %s', async (_, spoil) => {
  const { phone, other, server } = await startTwoPhones()
  const stopFault = spoil(server)
  await logIn(phone)
  await correct(phone, 'note 0', { annotation: 'note 1' })
  await leave(phone)
  stopFault()
  await changeStatusOn(other, 'note 2', 2)

  await logIn(phone)
  await phone.dispatch(forceSync())
  // 'note 0' is gone because its correction replaced it. 'note 1' has to remain even though the
  // other phone has added to the day in the meantime.
  expect(getNotes(getSentLogs(server))).toEqual(['note 1', 'note 2'])
})

/**
 * Corrects a status of today's log, found by its note among the active events. A corrected status
 * is no longer active, so a second correction has to name the newest note. The note must exist, or
 * reading the event fails.
 */
function correct({ dispatch, getState }: Phone, note: string, values: Partial<ELDEvent>) {
  const { activeEldEvents, date } = getState().dailyLogs.today!
  const status = activeEldEvents.find(event => event.annotation === note)!
  const { sequenceNo: sourceSequenceNo } = status
  return dispatch(
    updateDailyLogs(updater => {
      updater.deleteEldEvent(date, sourceSequenceNo!)
      // `sourceSequenceNo` comes last, so `values` can't override it. It links the copy to the
      // event it replaces, which is the previous correction rather than the first original.
      updater.addEldEvent(date, status.clone({ ...values, sourceSequenceNo }))
    }),
  )
}

// The time of the edit decides, not the time that the status is moved to. If this phone is last,
// the other moves the status to 08:20 at 10:00 and this one to 08:10 at 11:00, and 08:10 wins
// although it is the earlier time.
test.each([
  ['on this phone', 'note 1'],
  ['on the other phone', 'note 2'],
])('the latest move of a status counts if it was moved on two phones, %s', async (_, last) => {
  holdClock('2026-03-04T09:00:00-06:00')
  const { phone, other, server } = await startTwoPhones()
  await logIn(phone)
  phone.network.isOff = true
  const move = async (mover: Phone, annotation: string, time: string) => {
    vi.setSystemTime(Date.now() + 3_600_000)
    const eventDateTime = Temporal.Instant.from(`2026-03-04T${time}-06:00`)
    await correct(mover, 'note 0', { annotation, eventDateTime })
  }
  // Just one of the two calls for this phone runs, before or after the other phone's move. Each
  // move advances the clock by an hour, so the edits never share a time.
  if (last === 'note 2') await move(phone, 'note 1', '08:10')
  await logIn(other)
  await move(other, 'note 2', '08:20')
  await other.dispatch(markUserAsLoggedOut())
  if (last === 'note 1') await move(phone, 'note 1', '08:10')

  phone.network.isOff = false
  await returnTo(phone)
  expect(getNotes(getSentLogs(server))).toEqual([last])
  const lost = await phone.dispatch(describeLostChanges())
  // 08:10 is this phone's own move, so it is reported as lost only if the other phone moved the
  // status last.
  expect(lost.includes(' at 8:10 AM')).toBe(last === 'note 2')
})

test('the latest correction of a status counts if it was corrected on two phones', async () => {
  holdClock('2026-03-04T09:00:00-06:00')
  const { phone, other, server } = await startTwoPhones()
  await logIn(phone)
  phone.network.isOff = true
  await correct(phone, 'note 0', { annotation: 'note 1' })
  vi.setSystemTime(Date.now() + 3_600_000)
  await logIn(other)
  // Two chains grow from the same status: 0, 1, 4 here and 0, 2, 3 on the other phone. The phones
  // share only the first event, and of all five notes just the latest one, 'note 4', may remain.
  await correct(other, 'note 0', { annotation: 'note 2' })
  await correct(other, 'note 2', { annotation: 'note 3' })
  await other.dispatch(markUserAsLoggedOut())
  vi.setSystemTime(Date.now() + 3_600_000)
  await correct(phone, 'note 1', { annotation: 'note 4' })

  phone.network.isOff = false
  await returnTo(phone)
  expect(getNotes(getSentLogs(server))).toEqual(['note 4'])
})

test('a day whose log is lost here gets back the entries from another phone', async () => {
  const { phone, other, server } = await startTwoPhones()
  await changeStatusOn(other, 'note 1')
  await logIn(phone)
  await correct(phone, 'note 1', { annotation: 'note 2' })
  // A lone '[' is not valid JSON, so the events can't be parsed. Without a WHERE clause, the
  // statement spoils every stored day.
  await phone.db.dispatch(tx => tx.executeSql("UPDATE dailyLog SET eldEvents = '['"))
  await phone.dispatch(loadDailyLog())
  await phone.dispatch(forceSync())
  expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 2'])
})

test.each([
  ['a status', []],
  ['a correction', ['note 1']],
])(
  '%s that was corrected on two phones appears once, even if one has lost it since',
  async (_, notes) => {
    holdClock('2026-03-04T09:00:00-06:00')
    const { phone, other, server } = await startTwoPhones()
    await logIn(other)
    // Both rows arrive at 'note 2'. The first enters it directly, while the second enters 'note 1'
    // and corrects it, so that the shared status is itself a correction.
    await work(other, notes[0] ?? 'note 2')
    for (const note of notes) await correct(other, note, { annotation: 'note 2' })
    await other.dispatch(markUserAsLoggedOut())
    // This login has to happen online: it gives the phone 'note 2', which both phones then correct
    // independently.
    await logIn(phone)
    phone.network.isOff = true
    await logIn(other)
    await correct(other, 'note 2', { annotation: 'note 3' })
    await other.dispatch(markUserAsLoggedOut())
    vi.setSystemTime(Date.now() + 3_600_000)
    await correct(phone, 'note 2', { annotation: 'note 4' })
    await phone.db.dispatch(tx => tx.executeSql("UPDATE dailyLog SET eldEvents = '['"))
    await phone.dispatch(loadDailyLog())

    phone.network.isOff = false
    await returnTo(phone)
    // 'note 3' must not reappear next to 'note 4', although this phone's stored copy of its own
    // correction was destroyed before the sync.
    expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 4'])
  },
)

test('a status stays if its day arrives later than the others', async () => {
  const { phone, other, server } = await startTwoPhones()
  const stopFault = corruptLogs(server)
  await logIn(phone)
  await work(phone, 'note 1', 1)
  await leave(phone)
  stopFault()
  await changeStatusOn(other, 'note 2', 2)

  // Hides the day during the login only. The sync below then delivers it after the others, when
  // the phone has already processed a login without it.
  const showToday = hideToday(server)
  await logIn(phone)
  showToday()
  await phone.dispatch(forceSync())
  expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 1', 'note 2'])
})

test('an unreadable day changes no other day and does not prevent a login', async () => {
  const { phone, server } = await startTwoPhones()
  const before = getSentLogs(server)
  const showToday = hideToday(server)
  const stopUploadFault = loseResponse(server, 'update_daily_logs')
  const next = await startPhoneOf(server)
  await logIn(next)
  await work(next, 'note 1', 2)
  stopUploadFault()
  await next.dispatch(forceSync(Object.values(SyncResources)))
  // The upload fault has ended by now, yet the backend's logs are unchanged: 'note 1' stays out of
  // them while the day can't be read.
  expect(getSentLogs(server)).toEqual(before)

  showToday()
  await next.dispatch(forceSync(Object.values(SyncResources)))
  await next.dispatch(loadDailyLog())
  const { all } = next.getState().dailyLogs
  const sent = getSentLogs(server)
  expect(getNotes(sent)).toEqual(['note 0', 'note 1'])
  // Compares the complete backend form of each log, as equal notes could hide differences in other
  // fields.
  expect(all.map(log => log.toBackend())).toEqual(sent.map(log => log.toBackend()))
  await returnTo(phone)
  expect(getNotes(phone.getState().dailyLogs.all)).toEqual(['note 0', 'note 1'])
})

test('a phone that could not read the newest day does not replace later entries', async () => {
  const { phone, other, server } = await startTwoPhones()
  const stopUploadFault = refuse(server, 'update_daily_logs', 'InternalError')
  const stopLogFault = hideToday(server)
  await logIn(phone)
  // Lifted right after the login, so it is this login's gap in knowledge, not a lasting fault,
  // that the phone carries into its logout.
  stopLogFault()
  await leave(phone)
  stopUploadFault()
  await changeStatusOn(other, 'note 1')

  await logIn(phone)
  await work(phone, 'note 2', 2)
  await phone.dispatch(forceSync())
  expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 1', 'note 2'])
})

test.each([
  ['the same day', '2026-03-04T23:00:00-06:00'],
  ['the next day', '2026-03-05T06:00:00-06:00'],
])('nothing is lost on %s if its log is unreadable at two logins', async (_, time) => {
  holdClock('2026-03-04T21:00:00-06:00')
  const { phone, other, server } = await startTwoPhones()
  const stopUploadFault = refuse(server, 'update_daily_logs', 'InternalError')
  const stopLogFault = hideToday(server)
  await logIn(phone)
  // The phone goes offline before uploads work again, so ending the faults doesn't let it catch up
  // early.
  stopLogFault()
  phone.network.isOff = true
  stopUploadFault()
  vi.setSystemTime(Date.parse(time))
  await changeStatusOn(other, 'note 1')
  // Ten minutes after the other phone's entry, 'note 2' is entered at 23:10 or at 06:10 the next
  // day, so it is the later one in both rows.
  vi.setSystemTime(Date.now() + 600_000)
  await work(phone, 'note 2', 2)
  await leave(phone)

  phone.network.isOff = false
  const stopFault = hideToday(server)
  await logIn(phone)
  stopFault()
  await phone.dispatch(forceSync())
  expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 1', 'note 2'])
})

test('a status stays if its event was uploaded without the log and the response was lost', async () => {
  const { phone, other, server } = await startTwoPhones()
  const stopLogFault = hideToday(server)
  await logIn(phone)
  const stopUploadFault = loseResponse(server, 'update_daily_logs')
  await work(phone, 'note 1', 1)
  await phone.dispatch(forceSync()).catch(() => {})
  // Downloads while today's log is still hidden and upload responses are still lost, so the phone
  // can't learn from the log itself that 'note 1' has arrived.
  await phone.dispatch(forceSync([SyncResources.DOWNLOAD_DAILY_LOGS]))
  await leave(phone)
  stopUploadFault()
  stopLogFault()
  await changeStatusOn(other, 'note 2', 2)

  await logIn(phone)
  await phone.dispatch(forceSync())
  expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 1', 'note 2'])
})

test('a status uploaded without a response can be corrected after a login without logs', async () => {
  holdClock('2026-03-04T09:00:00-06:00')
  const { phone, server } = await startTwoPhones()
  await logIn(phone)
  const stopUploadFault = loseResponse(server, 'update_daily_logs')
  await work(phone, 'note 1', 1)
  vi.setSystemTime(Date.now() + 60_000)
  await phone.dispatch(editHeaderFields('2026-03-04', { trailerInfo: 'T-1' }))
  await phone.dispatch(forceSync()).catch(() => {})
  await leave(phone)
  stopUploadFault()
  const stopLogFault = corruptResponse(server, 'daily_logs(', ({ viewer }) => {
    // Clears the date as well as the payload, for every log. The phone can't even tell which days
    // the backend has.
    for (const log of viewer?.daily_logs?.nodes ?? []) log.payload = log.date = null
  })
  vi.setSystemTime(Date.now() + 60_000)
  await logIn(phone)
  // The backend may already hold 'note 1', though its response never came. The correction must
  // replace that copy instead of adding a second status.
  await correct(phone, 'note 1', { annotation: 'note 2' })
  stopLogFault()
  await phone.dispatch(forceSync())
  expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 2'])
})

test('two phones that could not read the newest day at login keep all entries', async () => {
  holdClock('2026-03-04T08:00:00-06:00')
  const { phone, other, server } = await startTwoPhones()
  const workOn = async ({ dispatch }: Pick<Phone, 'dispatch'>, notes: readonly string[]) => {
    vi.setSystemTime(Date.now() + 3_600_000)
    const stopFault = hideToday(server)
    await logIn({ dispatch })
    // The index gives each note another status code: 1, 2 and 3 for the first phone, and 1 for the
    // single note of the second.
    for (const [index, note] of notes.entries()) await work({ dispatch }, note, 1 + index)
    // Ends before the logout, so the day that was unreadable at login can be read again when the
    // driver leaves.
    stopFault()
    await dispatch(markUserAsLoggedOut())
  }
  await workOn(phone, ['note 1', 'note 2', 'note 3'])
  await workOn(other, ['note 4'])
  const notes = ['note 0', 'note 1', 'note 2', 'note 3', 'note 4']
  expect(getNotes(getSentLogs(server))).toEqual(notes)
})

test('a status from another phone stays if this phone had skipped its number', async () => {
  const { phone, other, server } = await startTwoPhones()
  const stopUploadFault = refuse(server, 'update_daily_logs', 'InternalError')
  const stopLogFault = corruptLogs(server)
  await logIn(phone)
  // The day before the newest one, so the log list must hold at least two days.
  const { date } = phone.getState().dailyLogs.all.at(-2)!
  await phone.dispatch(editHeaderFields(date, { trailerInfo: 'T-9' }))
  await work(phone, 'note 1', 1)
  await work(phone, 'note 2', 2)
  // The events of the day that has arrived get new numbers, after the trailer's.
  stopLogFault()
  // The sync fails at the refused upload, but the logs have been downloaded by then, which is what
  // renumbers the events.
  await expect(phone.dispatch(forceSync())).rejects.toThrow()
  await leave(phone)
  stopUploadFault()
  await changeStatusOn(other, 'note 3')

  await logIn(phone)
  await phone.dispatch(forceSync())
  // Sorted because only the survival of all four notes matters here, not their order.
  expect(getNotes(getSentLogs(server)).sort()).toEqual(['note 0', 'note 1', 'note 2', 'note 3'])
})

test('a phone that has to give up the driver does not replace entries from another phone', async () => {
  holdClock('2026-03-04T21:00:00-06:00')
  const { phone, other, server } = await startTwoPhones()
  const stopUploadFault = refuse(server, 'update_daily_logs', 'InternalError')
  const stopLogFault = hideToday(server)
  await logIn(phone)
  phone.network.isOff = true
  stopLogFault()
  stopUploadFault()
  vi.setSystemTime(Date.parse('2026-03-05T06:00:00-06:00'))
  await work(phone, 'note 1', 2)
  await changeStatusOn(other, 'note 2')

  phone.network.isOff = false
  await phone.dispatch(forceSync(Object.values(SyncResources))).catch(() => {})
  await expect.poll(() => phone.getState().user!.isLoggedIn).toBe(false)
  // 'note 1' was entered on a phone that then had to give up the driver, so it is absent here.
  // What counts is that 'note 2' has not been replaced.
  expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 2'])
})

test('entries on an incomplete day stay if another phone has continued it', async () => {
  const { phone, other, server } = await startTwoPhones()
  const { dispatch, getState, network } = phone
  const stopFault = corruptLogs(server)
  await logIn(phone)
  stopFault()
  network.isOff = true
  await logIn(other)
  await work(other, 'note 1', 1)
  await work(other, 'note 2', 2)
  await other.dispatch(markUserAsLoggedOut())
  await dispatch(editHeaderFields(getState().dailyLogs.today!.date, { trailerInfo: 'T-1' }))

  network.isOff = false
  await returnTo(phone)
  expect(getSentLogs(server).at(-1)!.trailerInfo).toBe('T-1')
  // This phone uploads a trailer for a day it knew only in part. Treating its copy as the whole
  // day would delete the other phone's notes.
  expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 1', 'note 2'])
})

test('a drive keeps its end, even if another phone only knew its start', async () => {
  holdClock('2026-03-04T08:00:00-06:00')
  const { phone, other, server } = await startTwoPhones()
  await logIn(phone)
  // Uploaded by the sync below before the network goes off, so the other phone learns of the
  // drive's start but not of 'note 2', which ends it an hour later.
  await record(phone, 3, 'note 1')
  await phone.dispatch(forceSync())
  phone.network.isOff = true
  vi.setSystemTime(Date.now() + 3_600_000)
  await work(phone, 'note 2', 2)
  vi.setSystemTime(Date.now() + 3_600_000)
  await changeStatusOn(other, 'note 3', 1)

  phone.network.isOff = false
  await returnTo(phone)
  expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 1', 'note 2', 'note 3'])
  // The other phone had guessed that the drive ended right after its start.
  const statuses = getSentLogs(server)
    .at(-1)!
    .activeEldEvents.filter(({ eventType }) => eventType === 1)
  // Filtering by event type keeps statuses without a note, too. A leftover guessed end would
  // therefore show up among the last three.
  expect(statuses.slice(-3).map(({ annotation }) => annotation)).toEqual([
    'note 1',
    'note 2',
    'note 3',
  ])
})

test('driving recorded while the driver is logged in elsewhere is left out', async () => {
  holdClock('2026-03-04T08:00:00-06:00')
  const { phone, other, server } = await startTwoPhones()
  await logIn(phone)
  phone.network.isOff = true
  // Moves the clock by one hour. The driver is on the other phone from 10:00 to 12:00, so of this
  // phone's drives at 9:00, 11:00 and 13:00 only the middle one is left out.
  const advanceTime = () => vi.setSystemTime(Date.now() + 3_600_000)
  advanceTime()
  await record(phone, 3, 'note 1')
  advanceTime()
  await logIn(other)
  await work(other, 'note 2', 1)
  advanceTime()
  await record(phone, 3, 'note of somebody else')
  advanceTime()
  await other.dispatch(markUserAsLoggedOut())
  advanceTime()
  await record(phone, 3, 'note 3')

  phone.network.isOff = false
  await returnTo(phone)
  expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 1', 'note 2', 'note 3'])
})

test('a phone that the driver has left does not end a drive from another one', async () => {
  holdClock('2026-03-04T08:00:00-06:00')
  const { phone, other, server } = await startTwoPhones()
  await logIn(phone)
  phone.network.isOff = true
  await logIn(other)
  await record(other, 3, 'note 1')
  vi.setSystemTime(Date.now() + 3_600_000)
  // Entered at 9:00, during the other phone's drive from 8:00 to 10:00. Keeping it would cut that
  // drive short.
  await work(phone, 'note 2', 2)
  vi.setSystemTime(Date.now() + 3_600_000)
  await work(other, 'note 3', 1)
  await other.dispatch(markUserAsLoggedOut())

  phone.network.isOff = false
  await returnTo(phone)
  expect(getNotes(getSentLogs(server))).toEqual(['note 0', 'note 1', 'note 3'])
  // The dropped status isn't discarded silently: the driver is told its kind and time, here the
  // 9:00 entry made on this phone.
  expect(await phone.dispatch(describeLostChanges())).toContain('• SLEEPER BERTH at 9:00 AM')
})
