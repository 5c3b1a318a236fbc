/*
 * Starts the application with replaced services and checks how it follows its surroundings: push
 * tokens, app state, connectivity, the backend's clock and the screen. The foreground service gets
 * a harness of its own, `followActions`, which dispatches a list of actions and records the calls
 * that start or stop the service. Fake timers and counted microtasks take the place of real
 * waiting, so the numbers of turns and milliseconds matter.
 */
import { registerAppInstall, SET_APP_STATE, setAppInstall } from 'app/actions/app'
import {
  ADD_AUTOCONNECT_DEVICE,
  BEGIN_CONNECT,
  END_CONNECT,
  DISCONNECT as LINK_DISCONNECT,
  SET_AUTOCONNECT_DEVICES,
} from 'app/actions/device/types'
import { DISCONNECT } from 'app/actions/eld/types'
import { USER_DID_LOGOUT } from 'app/actions/profile/types'
import { gotoDashboard, hideMainMenu, showMainMenu } from 'app/actions/ui/appNavigation'
import { pop, push } from 'app/actions/ui/dashboardNavigation'
import { BackendError } from 'app/models/BackendError'
import { connectivity } from 'app/platform/connectivity'
import { foreground } from 'app/platform/foreground'
import { idleTimer } from 'app/platform/idleTimer'
import { secureStorage } from 'app/platform/secureStorage'
import { getAppState } from 'app/services/localStorage/appState'
import { NotificationService } from 'app/services/NotificationService'
import { createBackend, createResponse, startApplication } from 'simulation/testing/application'
import { afterEach, expect, test, vi } from 'vitest'
import { watchConnectionForService } from './foregroundService'

// Some tests end with fake timers or spies still in place, which would otherwise affect the next
// one.
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const offline = async () => {
  throw new BackendError(BackendError.ConnectionFailed)
}

class TestNotifications extends NotificationService {
  /**
   * `declare` creates no field, so the inherited `emit` stays in use.
   */
  declare emit: NotificationService['emit']
  override getFcmToken = vi.fn(async () => 'one')
}

test('the app registers its installation once, then sends each new push token to the backend', async () => {
  const appInstall = { installId: 'abc', installSecret: 'def' }
  // The first registration fails, and later ones succeed.
  const createAppInstall = vi.fn(async () => appInstall).mockImplementationOnce(offline)
  const setFcmToken = vi.fn(async () => {})
  const notifications = new TestNotifications()
  const backend = createBackend({ createAppInstall, setFcmToken })
  const first = startApplication({ backend, notifications })
  const { db, dispatch } = first.services
  await first.hasStarted()
  await expect.poll(() => first.getState().app.isRegisteringAppInstall).toBe(false)
  // The token isn't read before there is an installation to send it for.
  expect(notifications.getFcmToken).not.toHaveBeenCalled()

  // Just the timeouts are faked, to skip the delays between retries. The clock stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  notifications.getFcmToken.mockRejectedValueOnce(new Error('no push services'))
  setFcmToken.mockImplementationOnce(offline)
  // Two simultaneous requests lead to one call. With the failed one at the start, that makes two.
  await Promise.all([dispatch(registerAppInstall()), dispatch(registerAppInstall())])
  expect(createAppInstall).toHaveBeenCalledTimes(2)
  // The first reading of the token fails, so there is nothing to send yet.
  await vi.advanceTimersByTimeAsync(4900)
  expect(setFcmToken).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(5100)
  // By ten seconds in all, the token has been read, one sending has failed offline and the next
  // has succeeded. Both carry the same token.
  expect(setFcmToken.mock.calls).toEqual([
    [appInstall, 'one'],
    [appInstall, 'one'],
  ])
  notifications.emit('fcmTokenRefresh', 'two')
  await expect.poll(() => first.getState().app.fcmToken).toBe('two')
  // The database holds the ID alone. The secret must not be stored there.
  expect(await db.dispatch(getAppState('appInstall'))).toEqual({ installId: 'abc' })
  vi.useRealTimers()
  await first.end()

  notifications.getFcmToken.mockResolvedValue('two')
  const second = startApplication({ backend, notifications }, first.folder)
  await second.hasStarted()
  // The third reading: one failed and one succeeded in the first run, and this one belongs to the
  // second.
  await expect.poll(() => notifications.getFcmToken.mock.calls.length).toBe(3)
  expect(second.getState().app).toMatchObject({ appInstall, fcmToken: 'two' })
  // The token is still 'two', so the second run neither registers nor sends anything. The three
  // sendings are 'one' twice and 'two' once.
  expect([createAppInstall, setFcmToken].map(({ mock }) => mock.calls.length)).toEqual([2, 3])
  await second.end()

  // A backup restores the database on a new phone, but no secrets.
  await secureStorage.removeItem('appInstall')
  startApplication({ backend, notifications }, first.folder)
  // Without the secret the app registers again, and it sends the token even though that hasn't
  // changed, because the installation is new.
  await expect.poll(() => setFcmToken.mock.calls.length).toBe(4)
  expect(createAppInstall).toHaveBeenCalledTimes(3)
})

test('a phone without push services retries ever more rarely and logs one warning', async () => {
  const notifications = new TestNotifications()
  notifications.getFcmToken.mockRejectedValue(new Error('no push services'))
  const app = startApplication({ notifications })
  await app.hasStarted()
  await expect.poll(() => app.getState().app.isRegisteringAppInstall).toBe(false)

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Sets the installation directly, which starts the attempts to read the token.
  app.dispatch(setAppInstall({ installId: 'abc', installSecret: 'def' }))
  const counts = []
  for (let hour = 0; hour < 3; hour++) {
    await vi.advanceTimersByTimeAsync(3_600_000)
    counts.push(notifications.getFcmToken.mock.calls.length)
  }
  // Ten attempts fall in the first hour, then one in each of the next two.
  expect(counts).toEqual([10, 11, 12])
  const warnings = app.lines.filter(line => /^WARN.*no push services/.test(line))
  // Twelve failures may leave just one line in the log.
  expect(warnings).toHaveLength(1)
})

test('the store follows the app state, the connectivity and the clock of the backend', async () => {
  const listenToState = vi.spyOn(foreground, 'listen')
  const listenToNetwork = vi.spyOn(connectivity, 'listen')
  // Differs from the 'active' that is reported later, so the test can tell the state at the start
  // from a reported one.
  vi.spyOn(foreground, 'getState').mockReturnValue('background')
  const backend = createBackend()
  const { hasStarted, getState, task } = startApplication({ backend })
  await hasStarted()
  expect(getState().app).toMatchObject({ state: 'background', isOnline: true })
  // The first argument of `listen` is the app's own callback. Calling it stands for a report from
  // the phone.
  const [reportState] = listenToState.mock.calls[0] as unknown as [(state: string) => void]
  const [reportNetwork] = listenToNetwork.mock.calls[0] as unknown as [(online: boolean) => void]
  reportState('active')
  reportNetwork(false)
  expect(getState().app).toMatchObject({ state: 'active', isOnline: false })

  // The response is dated 31 minutes ago, so the clocks of the phone and the backend disagree. The
  // app then ends with a fatal error, which is why the test awaits its task.
  backend.answer(createResponse(Temporal.Now.instant().subtract({ minutes: 31 })))
  await task.done
  expect(getState().app.fatalError).toMatchObject({ code: 'ClockMismatchError' })
})

test('the screen stays on while the dashboard is shown', async () => {
  const setDisabled = vi.spyOn(idleTimer, 'setDisabled')
  const { services, hasStarted, getState } = startApplication()
  await hasStarted()
  // Leaving the dashboard for the log or the menu lets the screen turn off, and coming back keeps
  // it on.
  const steps = [gotoDashboard(), push('DailyLog'), pop(), showMainMenu(), hideMainMenu()]
  const states = []
  for (const step of steps) {
    await services.dispatch(step as never)
    states.push(getState().app.isIdleTimerDisabled)
  }
  expect(states).toEqual([true, false, true, false, true])
  // Comparing the whole list of calls also rules out repeated calls and a call before the first
  // step.
  expect(setDisabled.mock.calls.flat()).toEqual(states)
})

const toForeground = { type: SET_APP_STATE, appState: 'active' }
const toBackground = { type: SET_APP_STATE, appState: 'background' }
const connect = { type: END_CONNECT, success: true }
const fail = { type: END_CONNECT, success: false }
const disconnect = { type: DISCONNECT }
const dev = { uid: 'PT30 1' }
const begin = { type: BEGIN_CONNECT, dev }
/**
 * The module is first remembered for automatic connection, then its link drops unintentionally, so
 * it may come back.
 */
const loss = [
  { type: ADD_AUTOCONNECT_DEVICE, dev },
  { type: LINK_DISCONNECT, dev, intentional: false },
]
const forget = { type: SET_AUTOCONNECT_DEVICES }
const logOut = { type: USER_DID_LOGOUT }

/**
 * Each `await null` lets pending promise callbacks run once, so the saga advances without timers.
 */
async function runMicrotasks(count: number) {
  for (let turn = 0; turn < count; turn++) await null
}

/** Follows the actions, and returns the calls that start or stop the foreground service. */
async function followActions(actions: readonly object[], start = async () => {}) {
  const calls: string[] = []
  const notifications = new NotificationService()
  notifications.startForegroundService = () => {
    // Recorded before the start finishes, so a refused start counts too.
    calls.push('start')
    return start()
  }
  notifications.stopForegroundService = async () => void calls.push('stop')
  const { services, dispatch } = startApplication({ notifications })
  const task = services.runSaga(watchConnectionForService)
  for (const action of actions) {
    dispatch(action as never)
    // Ten turns let the saga react before the next action. A start that takes longer overlaps with
    // that action.
    await runMicrotasks(10)
  }
  return { calls, task }
}

// The last column lists the expected calls. If the app goes to the background during a connection
// attempt, the service starts at once, and a failure stops it. A connection made entirely in the
// background starts nothing until the driver returns. A disconnection in the background takes
// effect on the return, so a reconnection before that leaves the service running.
test.each([
  ['a failed connection', [begin, fail], []],
  [
    'a failed connection in the background',
    [begin, toBackground, fail, toForeground],
    ['start', 'stop'],
  ],
  ['a failed connection after a return', [toBackground, begin, toForeground, fail], []],
  ['a short absence while connecting', [begin, toBackground, toForeground, connect], ['start']],
  ['a connection', [connect, toBackground, toForeground], ['start']],
  ['a connection in the background', [toBackground, connect], []],
  [
    'a connection in the background, then a return',
    [toBackground, connect, toForeground],
    ['start'],
  ],
  ['a short connection in the background', [toBackground, connect, disconnect, toForeground], []],
  ['a disconnection', [connect, disconnect], ['start', 'stop']],
  [
    'the loss of a module that may come back',
    [connect, ...loss, disconnect, toForeground],
    ['start'],
  ],
  [
    'the loss of a module that is then forgotten',
    [connect, ...loss, disconnect, forget, toForeground],
    ['start', 'stop'],
  ],
  ['a logout', [connect, logOut], ['start', 'stop']],
  [
    'a disconnection in the background',
    [connect, toBackground, disconnect, toForeground],
    ['start', 'stop'],
  ],
  [
    'a reconnection in the background',
    [connect, toBackground, disconnect, connect, toForeground],
    ['start'],
  ],
])('the foreground service only runs while it is needed: %s', async (_, actions, expected) => {
  const { calls, task } = await followActions(actions)
  expect(calls).toEqual(expected)
  task.cancel()
  await task.done
  // An empty list gives undefined here, so a service that never started counts as not running.
  const isLeftRunning = expected.at(-1) === 'start'
  // Cancelling the saga must stop a running service, and must not stop one that isn't running.
  expect(calls).toEqual(isLeftRunning ? [...expected, 'stop'] : expected)
})

test('a module that connects while the foreground service is starting keeps it running', async () => {
  // Longer than the ten turns between actions, so the connection arrives while the start is still
  // pending. The returns that follow would reveal a second start or a late stop.
  const start = () => runMicrotasks(15)
  const returns = [toForeground, toBackground, toForeground]
  const { calls } = await followActions([begin, toBackground, connect, ...returns], start)
  expect(calls).toEqual(['start'])
})

test('a foreground service that Android refuses starts when the driver opens the app', async () => {
  // The first start fails in the background. The second call comes when the app returns to the
  // foreground with the module still connected.
  const start = vi.fn(async () => {}).mockRejectedValueOnce(new Error('not allowed'))
  const { calls } = await followActions([begin, toBackground, connect, toForeground], start)
  expect(calls).toEqual(['start', 'start'])
})
