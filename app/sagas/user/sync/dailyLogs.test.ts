/*
 * Checks that entries in the daily logs are neither lost nor doubled when uploads fail, responses
 * vanish, the driver logs out offline or another phone steps in. Most scenarios replace
 * updateDailyLogs on the phone's backend to see which event numbers go out and to disturb the
 * exchange at a chosen moment. They then compare the backend's logs with the phone's, and some
 * restart the phone from its folder to see what was really stored. The replacements take effect
 * from the moment they are made, so where a test syncs before making them, that sync clears the
 * backlog unobserved.
 */
import { editHeaderFields } from 'app/actions/dailyLog'
import { recordStatus, setCurrentDutyStatus } from 'app/actions/eld'
import { login } from 'app/actions/onboarding'
import {
  continueLogoutAfterFailure,
  describeLostChanges,
  markUserAsLoggedIn,
} from 'app/actions/profile'
import {
  editDutyStatusEvent,
  initializeDutyStatusEvents,
  setLogDate,
  updateDailyLogEvents,
} from 'app/actions/reviewLog'
import { forceSync } from 'app/actions/sync'
import { addWizard } from 'app/actions/wizard'
import { BackendError } from 'app/models/BackendError'
import { convertDailyLog } from 'app/models/log/dailyLogUtils'
import { DailyLog } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { demoDriver } from 'simulation/backend/seed'
import { advanceTime, startClock } from 'simulation/testing/clock'
import { getNotes } from 'simulation/testing/notes'
import { startPhone, startPhoneWithDriver } from 'simulation/testing/phone'
import { sign } from 'simulation/testing/twoPhones'
import { expect, onTestFinished, test, vi } from 'vitest'

type Phone = Awaited<ReturnType<typeof startPhone>>

/** Records the event numbers of each upload. `meanwhile` runs before the response arrives. */
function watchUploads({ backend }: Phone) {
  const uploads: number[][] = []
  const watched = { uploads, meanwhile: async () => {} }
  // The original is later called without its object, so this works only as long as it doesn't use
  // `this`.
  const { updateDailyLogs } = backend
  backend.updateDailyLogs = async (token, logs, events, hosSnapshot) => {
    // Recorded before the call, so uploads that the backend refuses are listed, too.
    uploads.push(events.map(event => (event as { sequence_no: number }).sequence_no))
    await updateDailyLogs(token, logs, events, hosSnapshot)
    const { meanwhile } = watched
    // Reset before it runs, so that it acts on one upload only, even if it starts another or
    // throws.
    watched.meanwhile = async () => {}
    // By now the backend has accepted the upload. If this throws, the phone sees a failure
    // although its events have arrived, which is just what a lost response looks like.
    await meanwhile()
  }
  return watched
}

const loseConnection = async () => {
  throw new BackendError(BackendError.ConnectionFailed)
}

const getLogs = ({ getState }: Phone) => getState().dailyLogs.all
const getLastNo = ({ getState }: Phone) => getState().dailyLogs.maxSequenceNo
const changeStatus = ({ dispatch }: Phone, note: string, status = 4) =>
  dispatch(setCurrentDutyStatus(status, true, note, 'Depot'))

/** Returns the backend's logs as records of this phone. */
async function getRemoteLogs({ backend, getState }: Phone) {
  const { accessToken, id: userId } = getState().user!
  const { logs } = await backend.getDailyLogs(accessToken!, 16, 0)
  // The downloaded records get this phone's user id, because otherwise they could not equal the
  // stored ones.
  return logs.map(log => DailyLog.fromBackend(log).clone({ userId }))
}
/**
 * Includes both ends: range(5, 7) is [5, 6, 7], and range(5, 4) is empty.
 */
const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index)
/**
 * Clears the ids, in which the phone's records may differ from downloaded ones.
 */
const withoutIds = (logs: readonly DailyLog[]) => logs.map(log => log.clone({ id: null }))

/** Changes the notes of yesterday's last status. */
async function correctLog({ dispatch, getState }: Phone) {
  // The steps follow the review screen and build on each other: the entry to edit is read from the
  // wizard's state, which exists only after the wizard was added and filled with the log's events.
  const log = getState().dailyLogs.all.at(-2)!
  dispatch(addWizard('reviewLog'))
  dispatch(setLogDate(log.date))
  dispatch(initializeDutyStatusEvents(convertDailyLog(log).dutyStatusEvents))
  const entry = getState().wizard.reviewLog!.dutyStatusEvents.at(-1)!
  dispatch(editDutyStatusEvent({ ...entry, notes: 'corrected' }))
  await dispatch(updateDailyLogEvents())
}

test.each<[string, (phone: Phone) => Promise<unknown>]>([
  [
    'chooses a status',
    ({ dispatch }) => dispatch(recordStatus({ dutyStatus: 4, useType: 0 }, 'work', 'Depot')),
  ],
  ['corrects a log', correctLog],
  ['signs a log', phone => sign(phone, phone.getState().dailyLogs.all.at(-2)!.date)],
])('the logs are uploaded at once if the driver %s', async (_, change) => {
  const phone = await startPhoneWithDriver()
  // Empties the backlog first, so that the uploads seen later stem from the driver's change.
  await phone.dispatch(forceSync())
  const { uploads } = watchUploads(phone)
  // Time hardly passes, because Android stops timers while the phone is locked.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const lastNo = getLastNo(phone)
  await change(phone)
  // Each poll moves the faked timers by 1 ms. Polling every 50 ms for 10 seconds adds up to about
  // 200 ms, far less than the 5000 ms that an automatic sync waits at least, so the upload can't
  // be the result of that wait running out. The name hides the imported advanceTime within this
  // test.
  const advanceTime = () => vi.advanceTimersByTimeAsync(1)
  // The first event of the change gets the number after the last one known before it.
  await expect
    .poll(() => advanceTime().then(() => uploads.flat()), { timeout: 10_000 })
    .toContain(lastNo + 1)
})

test('a chosen status whose upload fails is uploaded again soon', async () => {
  startClock('2026-03-05T17:00:00-06:00')
  const phone = await startPhoneWithDriver()
  const { backend, dispatch } = phone
  await dispatch(forceSync())
  const { uploads } = watchUploads(phone)
  const upload = backend.updateDailyLogs
  // Fails once and puts the watched function back first, so the next upload goes through. The
  // failed one doesn't reach the watcher, which means that a number found in `uploads` was sent by
  // the repetition.
  backend.updateDailyLogs = async () => {
    backend.updateDailyLogs = upload
    return loseConnection()
  }
  await dispatch(recordStatus({ dutyStatus: 4, useType: 0 }, 'work', 'Depot'))
  await advanceTime({ seconds: 30 })
  expect(uploads.flat()).toContain(getLastNo(phone))
})

test('events recorded during an upload are included in the next one', async () => {
  const phone = await startPhoneWithDriver()
  const watched = watchUploads(phone)
  await phone.dispatch(forceSync())
  // The array is emptied in place, because the watcher keeps adding to this same array.
  watched.uploads.length = 0
  const first = getLastNo(phone) + 1
  await changeStatus(phone, 'first')
  // The second status is recorded after the backend took the first but before the phone knows
  // that. The phone must not mark it as sent along with the first.
  watched.meanwhile = () => changeStatus(phone, 'second')
  await phone.dispatch(forceSync())
  await phone.dispatch(forceSync())
  expect(watched.uploads).toHaveLength(2)
  // Joined together, the uploads must contain each number once and in order, without a gap between
  // them.
  expect(watched.uploads.flat()).toEqual(range(first, getLastNo(phone)))
  expect(await getRemoteLogs(phone)).toEqual(withoutIds(getLogs(phone)))
})

test('an upload whose response was lost is neither repeated nor forgotten', async () => {
  const phone = await startPhoneWithDriver()
  const { dispatch, folder } = phone
  await dispatch(forceSync())
  const [yesterday] = getLogs(phone).slice(-2)
  const watched = watchUploads(phone)
  await dispatch(editHeaderFields(yesterday.date, { trailerInfo: '53-221' }))
  await changeStatus(phone, 'first')
  watched.meanwhile = loseConnection
  await expect(dispatch(forceSync())).rejects.toMatchObject({ code: 'ConnectionFailed' })

  await changeStatus(phone, 'second')
  await dispatch(forceSync())
  // The phone can't tell whether the lost upload arrived, so it starts again from the same number,
  // is refused and then continues after what the backend has. If `lost` was [11, 12] and the next
  // status became 13, `refused` starts with 11 and `sent` is [13].
  const [lost, refused, sent] = watched.uploads
  expect(refused[0]).toBe(lost[0])
  expect(sent).toEqual(range(lost.at(-1)! + 1, getLastNo(phone)))
  const logs = getLogs(phone)
  expect(await getRemoteLogs(phone)).toEqual(withoutIds(logs))

  // The stored logs must include what only the lost response would have confirmed.
  await phone.end()
  const restarted = await startPhone(folder)
  expect(getLogs(restarted).slice(0, -1)).toEqual(logs.slice(0, -1))
})

/** Logs the driver in on another phone, changes the newest log and logs out. */
async function workElsewhere({ backend }: Phone) {
  const install = await backend.createAppInstall('other', 'other phone')
  const { accessToken } = await backend.login(install, demoDriver.email, demoDriver.password)
  // The login alone isn't enough: the driver is also locked to this install before anything is
  // changed.
  await backend.lockDriverToAppInstall(accessToken, true)
  const { logs } = await backend.getDailyLogs(accessToken, 16, 0)
  const newest = logs.at(-1) as { date: string }
  // Continues the numbering across all downloaded logs: if 20 is the highest number, the new event
  // gets 21. The changed log names the same number as its source.
  const sequence_no = DailyLog.getMaxSequenceNo(logs.map(DailyLog.fromBackend)) + 1
  const changed = { ...newest, trailer_info: 'elsewhere', source_sequence_no: sequence_no }
  const event = { sequence_no, date: newest.date, type: 'EDIT_HEADER_FIELDS' }
  await backend.updateDailyLogs(accessToken, [changed], [event], null)
  // Gives the driver free again, but the first phone isn't told about any of this.
  await backend.unlockDriverFromAppInstall(accessToken)
}

test.each([false, true])(
  'no entry is lost between an offline logout and the next login (other phone in between: %s)',
  async isTakenOver => {
    const phone = await startPhoneWithDriver()
    const { backend, dispatch } = phone
    const watched = watchUploads(phone)
    await changeStatus(phone, 'sent')
    watched.meanwhile = loseConnection
    await expect(dispatch(forceSync())).rejects.toMatchObject({ code: 'ConnectionFailed' })
    // At this point the backend has 'sent' without the phone knowing, while 'not sent' exists on
    // the phone alone. The next login has to tell them apart.
    await changeStatus(phone, 'not sent', 2)
    backend.simulateConnectionFailed = true
    await dispatch(continueLogoutAfterFailure())
    backend.simulateConnectionFailed = false
    if (isTakenOver) await workElsewhere(phone)

    await dispatch(login(demoDriver))
    await dispatch(markUserAsLoggedIn())
    await dispatch(forceSync())
    const { eldEvents, trailerInfo } = getLogs(phone).at(-1)!
    const notes = eldEvents.map(event => event.annotation).filter(Boolean)
    // The exact list shows that 'sent' wasn't added a second time and that the other phone's
    // header field survived.
    expect([trailerInfo, ...notes]).toEqual([
      isTakenOver ? 'elsewhere' : '53-118',
      'sent',
      'not sent',
    ])
    expect(await getRemoteLogs(phone)).toEqual(withoutIds(getLogs(phone)))
    // An empty description means that the phone has no lost changes to report to the driver.
    expect(await dispatch(describeLostChanges())).toBe('')
  },
)

test('a login downloads new entries, and the stored logs keep the old ones', async () => {
  const phone = await startPhoneWithDriver()
  const { backend, dispatch, folder } = phone
  await dispatch(forceSync())
  const [{ date }] = getLogs(phone).slice(-2)
  await dispatch(editHeaderFields(date, { trailerInfo: '53-221' }))
  watchUploads(phone).meanwhile = loseConnection
  await expect(dispatch(forceSync())).rejects.toMatchObject({ code: 'ConnectionFailed' })
  // This sync confirms the edit whose response was lost, so the phone has nothing unsent when it
  // logs out.
  await dispatch(forceSync())
  backend.simulateConnectionFailed = true
  await dispatch(continueLogoutAfterFailure())
  backend.simulateConnectionFailed = false
  await workElsewhere(phone)

  await dispatch(login(demoDriver))
  await dispatch(markUserAsLoggedIn())
  // The first phone must have ended before another one starts from the same folder.
  await phone.end()
  const restarted = await startPhone(folder)
  const { byDate, today } = restarted.getState().dailyLogs
  // The older day shows this phone's own edit, the newest one what the login downloaded from the
  // other phone.
  expect([byDate[date].trailerInfo, today!.trailerInfo]).toEqual(['53-221', 'elsewhere'])
})

test('a phone that still holds the driver adds its events to those of another phone', async () => {
  const phone = await startPhoneWithDriver()
  const { backend, dispatch, getState } = phone
  await dispatch(forceSync())
  await workElsewhere(phone)
  const { accessToken } = getState().user!
  // Takes the driver back without a new login. The phone's logs are therefore behind the
  // backend's, and its next event numbers are already in use there.
  await backend.lockDriverToAppInstall(accessToken!, true)
  for (const note of ['note 1', 'note 2']) await changeStatus(phone, note)
  await dispatch(forceSync())
  const remote = await getRemoteLogs(phone)
  expect(remote).toEqual(withoutIds(getLogs(phone)))
  expect(remote.at(-1)!.trailerInfo).toBe('elsewhere')
  expect(getNotes(remote)).toEqual(['note 1', 'note 2'])
})

test.each([
  ['everything', []],
  ['only the logs', [SyncResources.DOWNLOAD_DAILY_LOGS]],
])(
  'a driver taken over by another phone is logged out and notified after syncing %s',
  async (_, resources) => {
    const phone = await startPhoneWithDriver()
    const { dispatch, getState } = phone
    await workElsewhere(phone)
    // The other phone has already released the driver, but that doesn't give the lock back to this
    // phone.
    await expect(dispatch(forceSync(resources))).rejects.toMatchObject({ code: 'DriverLockError' })
    // The logout follows in the background after the sync has been rejected, so its result has to
    // be polled for.
    await expect.poll(() => getState().notifications.autoLogoutFlag).toBe(true)
    expect(getState()).toMatchObject({
      user: { isLoggedIn: false },
      sync: { isAutomatic: false },
      busy: { isBusy: false },
    })
  },
)
