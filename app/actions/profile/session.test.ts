/*
 * Plays whole driver sessions on a simulated phone and backend: restarts, password changes, and
 * logouts that fail, hang, are canceled or run out of disk space. Faults are injected on the
 * server, the connection or the database. The tests then check the phone's state, the backend's
 * view of the driver, and whether the driver's tasks are running.
 */
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { setLogs } from 'app/actions/dailyLog'
import { END_CONNECT } from 'app/actions/device/types'
import { recordStatus } from 'app/actions/eld'
import { login } from 'app/actions/onboarding'
import { forceSync, SyncCanceled } from 'app/actions/sync'
import { forceLogoutImmediately } from 'app/actions/ui/appNavigation'
import { createDeferred } from 'app/core/async/Deferred'
import { BackendError } from 'app/models/BackendError'
import { SyncResources } from 'app/models/syncResources'
import { Device } from 'app/models/vehicle/Device'
import { push } from 'app/platform/push'
import { getActiveItem } from 'app/reducers/nav'
import { watchConnectionForService } from 'app/sagas/appState/foregroundService'
import { demoDriver } from 'simulation/backend/seed'
import { fillDisk, makeRoom } from 'simulation/testing/database'
import { delay, hang, loseResponse } from 'simulation/testing/faults'
import { startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import { startPhone, startPhoneWithDriver } from 'simulation/testing/phone'
import { expect, test, vi } from 'vitest'
import {
  changePassword,
  continueLogoutAfterFailure,
  markUserAsLoggedIn,
  markUserAsLoggedOut,
  resumeAfterFailedLogout,
  updateProfile,
} from '.'

type Phone = Awaited<ReturnType<typeof startPhone>>

/**
 * Counts log lines, as the tasks leave no other trace that these tests read. The tasks are running
 * while `started` is greater than `ended`.
 */
const getTasks = ({ lines }: Phone) => {
  const count = (text: string) => lines.filter(line => line.endsWith(text)).length
  return {
    started: count('detected user login, starting sagas'),
    ended: count('finished user sagas, completing logout'),
  }
}

/** Tries to log the driver in on another phone. */
async function lockFromElsewhere({ backend }: Phone) {
  const install = await backend.createAppInstall('other', 'other phone')
  // The login itself isn't what a driver lock prevents. The lock request below is the step that
  // fails while another phone holds the driver.
  const { accessToken } = await backend.login(install, demoDriver.email, demoDriver.password)
  return backend.lockDriverToAppInstall(accessToken)
}

test('a driver stays logged in after a restart, until the logout', async () => {
  const first = await startPhoneWithDriver()
  const { accessToken, id } = first.getState().user!
  await expect(lockFromElsewhere(first)).rejects.toMatchObject({ code: 'DriverLockError' })
  await first.dispatch(updateProfile({ dutyCycleType: '70/8', vehicleType: 'property' }))
  // Ends the app without a logout, so `currentUser` stays in the database for the next start.
  await first.end()

  const second = await startPhone(first.folder)
  expect(second.getState().user).toMatchObject({ accessToken, id, isLoggedIn: true })
  expect(second.getState().carrier?.name).toBe('Prairie Lantern Freight')
  expect(second.getState().violations.hos).not.toBeNull()
  expect(getActiveItem(second.getState().nav)).toBe('Dashboard')
  // The second phone counts its own log lines, so the restored session is its first start.
  expect(getTasks(second)).toEqual({ started: 1, ended: 0 })

  await second.dispatch(markUserAsLoggedOut())
  expect(second.getState().user).toMatchObject({ id, isLoggedIn: false, accessToken: null })
  expect(second.getState().busy.isBusy).toBe(false)
  // Succeeds because the logout has released the driver. From here on the other phone holds the
  // lock, which is why the plain login below is refused.
  await lockFromElsewhere(second)
  await second.end()

  const third = await startPhone(first.folder)
  // The logout has cleared `currentUser`, so there is no driver to restore.
  expect(third.getState().user).toBeNull()
  const refused = third.dispatch(login(demoDriver))
  await expect(refused).rejects.toMatchObject({ code: BackendError.DriverLockError })
  // `force` takes the driver over from the other phone. The login alone leaves `isLoggedIn` false,
  // until `markUserAsLoggedIn` completes it.
  await third.dispatch(login({ ...demoDriver, force: true }))
  expect(third.getState().user).toMatchObject({ id, isLoggedIn: false, isOnboardedLocally: true })
})

test('a trip that was dispatched while the app was closed arrives with the first sync', async () => {
  const { driver, end, folder, office, server } = await startLoggedInPhone()
  await end()
  // The phone is off at this point, so the trip can reach it only after the restart with the same
  // server and folder.
  await office.dispatchTrip(driver)
  const { dispatch, getState } = await startPhoneOf(server, folder)
  await dispatch(forceSync())
  expect(getState().tripWorkflow.tripQueue).toHaveLength(1)
})

test('no log and no unprotected file contains passwords or access tokens', async () => {
  const phone = await startPhoneWithDriver()
  const firstToken = phone.getState().user!.accessToken!
  await phone.dispatch(changePassword({ oldPassword: demoDriver.password, password: 'sesame-2' }))
  const { accessToken } = phone.getState().user!
  // Makes sure that there are two different tokens to search for, the replaced one and the current
  // one.
  expect(accessToken).not.toBe(firstToken)
  await phone.end()

  const secrets = [firstToken, accessToken!, demoDriver.password, 'sesame-2']
  const files = listFiles(phone.folder).filter(path => !path.includes('/secrets'))
  // Without this check, the test would also pass if the folder were empty or the path had changed.
  expect(files.some(path => path.endsWith('appdata.db'))).toBe(true)
  for (const path of files) {
    // Latin-1 turns each byte into one character, so plain text can be found even in binary files
    // such as the database.
    const content = readFileSync(path, 'latin1')
    expect(secrets.filter(secret => content.includes(secret), path)).toEqual([])
  }
})

test('a password change succeeds even if the connection drops right after it', async () => {
  const { backend, dispatch, getState } = await startPhoneWithDriver()
  const { accessToken } = getState().user!
  const change = backend.changePassword
  // The backend changes the password and answers, and only then does the connection fail. Later
  // requests of the same action can't get through, so the phone keeps its old token.
  backend.changePassword = async (...args) => {
    const answer = await change(...args)
    backend.simulateConnectionFailed = true
    return answer
  }
  await dispatch(changePassword({ oldPassword: demoDriver.password, password: 'sesame-2' }))
  expect(getState().user!.accessToken).toBe(accessToken)
})

test('a password change can be repeated if its response was lost', async () => {
  const { backend, dispatch, getState } = await startPhoneWithDriver()
  const { accessToken } = getState().user!
  const change = backend.changePassword
  // Only the first call loses its response, after the real backend has already changed the
  // password. The retry goes to the real method again.
  vi.spyOn(backend, 'changePassword').mockImplementationOnce(async (...values) => {
    await change(...values)
    throw new BackendError('ConnectionFailed')
  })
  const passwords = { oldPassword: demoDriver.password, password: 'sesame-2' }
  await expect(dispatch(changePassword(passwords))).rejects.toThrow('Please try again.')
  // The old password is no longer the current one here, but the repeated request still succeeds.
  await dispatch(changePassword(passwords))
  expect(getState().user!.accessToken).not.toBe(accessToken)
  // The same old password with a different new one is refused, so the tolerance covers just the
  // exact repetition.
  const wrong = dispatch(changePassword({ ...passwords, password: 'sesame-3' }))
  await expect(wrong).rejects.toThrow('your current password was incorrect')
})

test('an installation that the backend no longer knows can log in and get push messages', async () => {
  vi.spyOn(push, 'getToken').mockResolvedValue('push token')
  const { dispatch, getState, server } = await startLoggedInPhone()
  // Reads the installation id from the state at each call, so it also finds an installation that
  // the second login has registered.
  const getInstall = () => server.db.installs.get(getState().app.appInstall?.installId)
  // Polls because nothing here awaits the upload of the push token.
  await expect.poll(() => getInstall()?.push_token).toBe('push token')
  await dispatch(markUserAsLoggedOut())
  // Removes the record only on the server, while the phone still has its installation.
  server.db.installs.delete(getInstall()!.id)
  await dispatch(login(demoDriver))
  await expect.poll(() => getInstall()?.push_token).toBe('push token')
})

test('a logout that fails offline can be undone or completed', async () => {
  const phone = await startPhoneWithDriver()
  const { dispatch, getState, backend } = phone
  const { accessToken } = getState().user!
  backend.simulateConnectionFailed = true
  await expect(dispatch(markUserAsLoggedOut())).rejects.toMatchObject({ code: 'ConnectionFailed' })
  // The logout ends the tasks before it contacts the backend to release the driver, so they are
  // already gone when the connection fails.
  expect(getTasks(phone)).toEqual({ started: 1, ended: 1 })

  await dispatch(resumeAfterFailedLogout())
  // Resuming starts the tasks a second time, with the access token unchanged.
  expect(getTasks(phone)).toEqual({ started: 2, ended: 1 })
  expect(getState().user).toMatchObject({ accessToken, isLoggedIn: true })

  await expect(dispatch(markUserAsLoggedOut())).rejects.toMatchObject({ code: 'ConnectionFailed' })
  await dispatch(continueLogoutAfterFailure())
  // The second attempt has already ended the tasks. Completing it doesn't end them again, so the
  // count is 2 and not 3.
  expect(getTasks(phone)).toEqual({ started: 2, ended: 2 })
  expect(getState().user!.isLoggedIn).toBe(false)
})

// The logout can be stuck at either of two requests, the upload of the logs or the release of the
// driver. Both belong to the part that the driver may cancel.
test.each(['update_daily_logs', 'unlock_driver_from_app_install'])(
  'a driver who cancels a logout that hangs at %s stays logged in',
  async field => {
    const phone = await startLoggedInPhone()
    const { dispatch, getState, server } = phone
    const line = hang(server, field)
    const logout = dispatch(markUserAsLoggedOut({ canCancel: true }))
    // Waits until the request is stuck, so that the cancellation hits it midway and not before it
    // starts.
    await line.hangs
    dispatch(getState().busy.cancellation!.action)
    await expect(logout).rejects.toBeInstanceOf(SyncCanceled)
    await dispatch(resumeAfterFailedLogout())
    // The fault is lifted only after the resume, which therefore has to work without an answer
    // from the server.
    line.stopFault()

    await dispatch(recordStatus({ dutyStatus: 4, useType: 0 }, 'still here', 'Depot'))
    await dispatch(forceSync())
    await dispatch(forceSync())
    expect(getState()).toMatchObject({ busy: { isBusy: false }, user: { isLoggedIn: true } })
    // Asks the backend directly, because the phone's own state would contain the event even if it
    // had never been uploaded.
    const { logs } = await phone.backend.getDailyLogs(getState().user!.accessToken!, 1, 0)
    expect(JSON.stringify(logs)).toContain('still here')
  },
)

test('logs still sync after a canceled logout that has released the driver in the backend', async () => {
  const { dispatch, getState, server } = await startLoggedInPhone()
  const released = createDeferred()
  // The promise never settles, so the phone doesn't get the answer to its release. `released`
  // tells the test when the server has come this far.
  const stopFault = delay(server, 'unlock_driver_from_app_install', () => {
    released.resolve()
    return new Promise(() => {})
  })
  const logout = dispatch(markUserAsLoggedOut({ canCancel: true }))
  await released.promise
  dispatch(getState().busy.cancellation!.action)
  await expect(logout).rejects.toBeInstanceOf(SyncCanceled)
  await dispatch(resumeAfterFailedLogout())
  stopFault()

  const { DOWNLOAD_DAILY_LOGS, UPLOAD_DAILY_LOGS } = SyncResources
  await dispatch(recordStatus({ dutyStatus: 4, useType: 0 }, 'still here', 'Depot'))
  // The connection is bad, so the response that would show where the driver is logged in gets lost.
  const findLine = loseResponse(server, 'allow_personal_conveyance')
  // Both syncs fail because of the lost responses, so the phone still doesn't know that it has
  // lost the driver lock.
  for (const resource of [DOWNLOAD_DAILY_LOGS, UPLOAD_DAILY_LOGS])
    await expect(dispatch(forceSync([resource]))).rejects.toThrow('Please try again')
  findLine()
  // Uploads without a download before it, so the upload has to cope with the released driver by
  // itself.
  await dispatch(forceSync([UPLOAD_DAILY_LOGS]))
  expect(getState().user?.isLoggedIn).toBe(true)
})

test('no task of a driver outlives the logout, whichever step has failed', async () => {
  const phone = await startPhoneWithDriver()
  const { dispatch, getState } = phone
  // There is no log for the logout event.
  dispatch(setLogs([]))
  await expect(dispatch(markUserAsLoggedOut())).rejects.toThrow('no daily log for today')
  // Recording the logout event fails before the step that ends the tasks, so they are still
  // running.
  expect(getTasks(phone)).toEqual({ started: 1, ended: 0 })
  // A forced logout skips the logout event and the backend, and ends the tasks after it has
  // cleared `currentUser`.
  await dispatch(continueLogoutAfterFailure())
  expect(getTasks(phone)).toEqual({ started: 1, ended: 1 })

  await dispatch(login(demoDriver))
  await dispatch(markUserAsLoggedIn())
  expect(getTasks(phone)).toEqual({ started: 2, ended: 1 })
  phone.backend.simulateConnectionFailed = true
  // The forced logout also works offline. It leads to the onboarding screen and sets a flag that
  // tells of the automatic logout.
  await dispatch(forceLogoutImmediately())
  expect(getTasks(phone)).toEqual({ started: 2, ended: 2 })
  expect(getActiveItem(getState().nav)).toBe('Onboarding')
  expect(getState().notifications.autoLogoutFlag).toBe(true)
})

// The two cases fail at different steps: the insert when the logout event is recorded, with the
// tasks still running, and the delete when `currentUser` is cleared, with the tasks already ended.
test.each([
  ['the logout event', 'dailyLogEvent', 'INSERT'],
  ['the logged-out state', 'appState', 'DELETE'],
] as const)('a phone with no space for %s continues as before', async (_, table, change) => {
  const phone = await startPhoneWithDriver()
  const { db, dispatch, getState } = phone
  const stopService = vi.spyOn(phone.notifications, 'stopForegroundService')
  phone.services.runSaga(watchConnectionForService)
  // Makes the phone count as connected, so that a wrongly reported disconnection could stop the
  // foreground service.
  dispatch({ type: END_CONNECT, dev: new Device(), success: true })
  await fillDisk(db, table, change)
  await expect(dispatch(markUserAsLoggedOut())).rejects.toThrow('disk is full')
  const isRunning = () => getTasks(phone).started > getTasks(phone).ended
  // In this case the tasks have never ended, so resuming must change nothing and the service must
  // keep running. In the other case the failed logout has already resumed by itself.
  if (table === 'dailyLogEvent') {
    await dispatch(resumeAfterFailedLogout())
    expect(stopService).not.toHaveBeenCalled()
    // A forced logout records no event, so the disk has to be full for `appState` too. From here
    // on, both cases fail at the same step.
    await fillDisk(db, 'appState', 'DELETE')
  }
  expect(isRunning()).toBe(true)
  await expect(dispatch(forceLogoutImmediately())).rejects.toThrow('disk is full')
  // Clearing `currentUser` comes before the tasks end in a forced logout, so this failure leaves
  // them running.
  expect(isRunning()).toBe(true)
  expect(getState()).toMatchObject({ busy: { isBusy: false }, user: { isLoggedIn: true } })

  await makeRoom(db)
  await dispatch(recordStatus({ dutyStatus: 4, useType: 0 }, 'still here', 'Depot'))
  await dispatch(forceSync())
  await dispatch(markUserAsLoggedOut())
  expect(isRunning()).toBe(false)
  // The lock shows that the logout has also released the driver in the backend, which the phone's
  // state alone wouldn't prove.
  await lockFromElsewhere(phone)
})

test('two logouts at the same time are handled as one', async () => {
  const phone = await startPhoneWithDriver()
  const { dispatch, lines } = phone
  // The second request finds the promise of the first in `runningLogouts` and waits for it, so the
  // steps run once.
  await Promise.all([dispatch(markUserAsLoggedOut()), dispatch(forceLogoutImmediately())])
  expect(lines.filter(line => line.endsWith('is now logged out'))).toHaveLength(1)
  await lockFromElsewhere(phone)
})

/**
 * The recursive listing also returns folders, which can't be read as files and are filtered out.
 */
const listFiles = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .map(name => join(folder, name))
    .filter(path => statSync(path).isFile())
