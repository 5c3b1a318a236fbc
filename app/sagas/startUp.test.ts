/*
 * Checks the order of the app's startup and what happens when a part of it fails. The tests append
 * their own set-ups to the shared `setupSagas` array before they start the app, and these write
 * their steps to one common list, which shows the order across tasks.
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { delay, waitForInterrupt } from 'app/core/tasks'
import { LoadingState } from 'app/models/LoadingState'
import { crashReporter } from 'app/platform/crashReporter'
import { createDataFolder, startApplication } from 'simulation/testing/application'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { setupSagas } from '.'

const report = vi.spyOn(crashReporter, 'captureException')
beforeEach(() => report.mockClear())

/** Adds long-running tasks to the app's startup. Returns a list of what happens to them. */
function addTasks(tasks: Record<string, () => Generator<unknown, unknown>>) {
  const events: string[] = []
  const setUps = Object.entries(tasks).map(([name, run]) => {
    function* perform() {
      events.push(`run ${name}`)
      try {
        yield* run()
      } finally {
        events.push(`end ${name}`)
      }
    }
    return function* setUp() {
      events.push(`set up ${name}`)
      // Makes the set-up take time, so the expected order proves that the app waits for it before
      // it goes on.
      yield* delay(1)
      return perform
    }
  })
  setupSagas.push(...setUps)
  // Takes the added set-ups off the end of the shared array again, or they would run in the next
  // test, too. `tasks` needs at least one entry, because `splice(-0)` would empty the array.
  onTestFinished(() => void setupSagas.splice(-setUps.length))
  return events
}

test('long-running tasks start in order once the app is running', async () => {
  const events = addTasks({ a: waitForInterrupt, b: waitForInterrupt })
  const app = startApplication()
  app.subscribe(() => {
    const { name } = app.getState().app.loadingState
    if (!events.includes(name)) events.push(name)
  })
  await app.hasStarted()
  const order = 'INIT_SERVICES, INIT_SAGAS, set up a, set up b, RUNNING, run a, run b'
  expect(events.join(', ')).toBe(order)
})

test('a failing database stops the startup', async () => {
  const events = addTasks({ a: waitForInterrupt })
  const folder = createDataFolder()
  // A folder in the place of the database file makes it impossible to open the database.
  mkdirSync(join(folder, 'databases', 'appdata.db'), { recursive: true })
  const app = startApplication({}, folder)
  await app.task.done

  const { fatalError, loadingState } = app.getState().app
  expect(loadingState).toBe(LoadingState.INIT_SERVICES)
  expect(events).toEqual([])
  expect(report.mock.calls).toEqual([[fatalError]])
})

test('the first error of a task becomes the fatal error and ends all tasks', async () => {
  function* fail(this: unknown): Generator<unknown, never> {
    // Gives the other tasks time to start and reach their wait, so that there is something to end.
    yield* delay(5)
    throw new Error('first')
  }
  const events = addTasks({
    idle: waitForInterrupt,
    failing: fail,
    *cleaningUp() {
      try {
        yield* waitForInterrupt()
      } finally {
        // biome-ignore lint/correctness/noUnsafeFinally: a clean-up that fails as well
        throw new Error('second')
      }
    },
  })
  const app = startApplication()
  await app.task.done
  // Sorted, because the order in which the tasks end doesn't matter here.
  expect(events.slice(-3).sort()).toEqual(['end cleaningUp', 'end failing', 'end idle'])
  expect(app.getState().app.fatalError?.message).toBe('first')
  // The error from the clean-up must not count as another crash.
  expect(app.lines.filter(line => line.includes('crashing with'))).toHaveLength(1)
})
