// @vitest-environment happy-dom
import type { LocationObject } from 'expo-location'
import { holdClock } from 'simulation/testing/clock'
import { afterEach, expect, test, vi } from 'vitest'
import { watchAlways } from './watchAlways'

/**
 * A paused watch stays registered but receives no positions.
 */
interface Watch {
  isPaused: boolean
  tell(position: Pick<LocationObject, 'timestamp'>): void
}

/**
 * Shared by all tests in this file, so a watch that one test leaves behind would also receive the
 * positions of the next. `hasService` is separate from the watches, because a service can outlast
 * them.
 */
const phone = vi.hoisted(() => ({
  watches: new Set<Watch>(),
  hasService: false,
  tellService: async () => {},
}))

vi.mock('expo-task-manager', () => ({
  // Keeps the defined task, so that the tests can run it at a chosen moment.
  defineTask(_: string, run: () => Promise<void>) {
    phone.tellService = run
  },
}))

vi.mock('expo-location', () => ({
  Accuracy: {},
  // Works in the background too, and the new watch isn't paused. Only `show` pauses watches that
  // already exist.
  async watchPositionAsync(_: unknown, tell: Watch['tell']) {
    const watch = { isPaused: false, tell }
    phone.watches.add(watch)
    return { remove: () => phone.watches.delete(watch) }
  },
  async startLocationUpdatesAsync() {
    // A service can only be started while the app is visible, which is why an existing one must
    // survive a short pause.
    if (document.visibilityState === 'hidden') throw new Error('in the background')
    phone.hasService = true
  },
  async stopLocationUpdatesAsync() {
    if (!phone.hasService) throw new Error('not started')
    phone.hasService = false
  },
}))

// The mocked visibility outlasts a test, so the next one would otherwise begin in the background.
afterEach(() => show('visible'))

/** Brings the app to the front or to the background, where Android pauses all existing watches. */
async function show(visibility: DocumentVisibilityState) {
  // Happens before the event, so that a watch started in response to it isn't paused.
  for (const watch of phone.watches) watch.isPaused = visibility === 'hidden'
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(visibility)
  document.dispatchEvent(new Event('visibilitychange'))
  // Waits until no paused watch is left. In the background, this means that each earlier watch has
  // been removed, whether or not a new one has taken its place.
  await vi.waitFor(() => {
    for (const { isPaused } of phone.watches) expect(isPaused).toBe(false)
  })
}

/** Reports a position. The driver only allows this while the app is in use. */
function moveTo(timestamp: number) {
  // Behind another app, a position needs the service as well as a watch that isn't paused.
  if (document.visibilityState === 'hidden' && !phone.hasService) return
  for (const { isPaused, tell } of phone.watches) if (!isPaused) tell({ timestamp })
}

test('each position is reported once, whichever app is in front', async () => {
  const times: number[] = []
  const watch = await watchAlways({}, ({ timestamp }) => times.push(timestamp))
  moveTo(1)
  await show('hidden')
  moveTo(2)
  await show('visible')
  moveTo(3)
  await show('hidden')
  moveTo(4)
  // A missing number would mean a gap while switching apps, and a repeated one would mean two
  // active watches at once.
  expect(times).toEqual([1, 2, 3, 4])

  watch.remove()
  await show('visible')
  // `remove` returns before the service has stopped, so the test has to wait for it.
  await vi.waitFor(() => expect(phone).toMatchObject({ watches: new Set(), hasService: false }))
})

test('a watch started behind another app gets its service once the app is opened', async () => {
  const times: number[] = []
  await show('hidden')
  const watch = await watchAlways({}, ({ timestamp }) => times.push(timestamp))
  // Lost, because the service couldn't start in the background. Opening the app once has to start
  // it, so that position 2 arrives after the app is hidden again.
  moveTo(1)
  await show('visible')
  await show('hidden')
  moveTo(2)
  expect(times).toEqual([2])
  watch.remove()
})

test('guidance to a new destination continues behind another app, and the service ends if there is none', async () => {
  holdClock('2024-03-10T12:00Z')
  const times: number[] = []
  const first = await watchAlways({}, () => {})
  await show('hidden')
  first.remove()
  // The task runs without a watch here, but the service has to survive. The second watch couldn't
  // start a new one while the app is hidden, and position 1 would be lost.
  await phone.tellService()
  const second = await watchAlways({}, ({ timestamp }) => times.push(timestamp))
  moveTo(1)
  expect(times).toEqual([1])

  second.remove()
  // Two minutes later there is still no new watch, so the same call of the task now has to end the
  // service.
  vi.setSystemTime('2024-03-10T12:02Z')
  await phone.tellService()
  expect(phone.hasService).toBe(false)
})

test('the service ends with the last watch, even if it is left over from before a restart', async () => {
  const first = await watchAlways({}, () => {})
  const second = await watchAlways({}, () => {})
  first.remove()
  // The second watch is still active, so neither the first removal nor the task may end the
  // service.
  await phone.tellService()
  expect(phone.hasService).toBe(true)
  second.remove()
  await vi.waitFor(() => expect(phone.hasService).toBe(false))

  // Imitates a service that outlived its process: it is running, but no watch belongs to it. Its
  // next call of the task has to end it.
  phone.hasService = true
  await phone.tellService()
  expect(phone.hasService).toBe(false)
})
