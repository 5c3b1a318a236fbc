import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { delay, take, waitForInterrupt } from 'app/core/tasks'
import { LoadingState } from 'app/models/LoadingState'
import { crashReporter } from 'app/platform/crashReporter'
import { createDataFolder, startApplication } from 'app/testApplication'
import { expect, onTestFinished, test, vi } from 'vitest'
import { setupSagas } from '.'

const report = vi.spyOn(crashReporter, 'captureException')

/** Adds long-running tasks to the start. */
function addTasks(tasks: Record<string, () => Generator<unknown, unknown>>) {
  const events: string[] = []
  for (const [name, run] of Object.entries(tasks)) {
    setupSagas.push(function* setUp() {
      events.push(`set up ${name}`)
      return function* task() {
        events.push(`run ${name}`)
        try {
          yield* run()
        } finally {
          events.push(`end ${name}`)
        }
      }
    })
  }
  onTestFinished(() => void setupSagas.splice(-Object.keys(tasks).length))
  return events
}

test('long-running tasks start in their order, once the application is running', async () => {
  const events = addTasks({ a: waitForInterrupt, b: waitForInterrupt })
  const app = startApplication()
  app.subscribe(() => {
    const { name } = app.getState().app.loadingState
    if (!events.includes(name)) events.push(name)
  })
  await app.isRunning()
  expect(events).toEqual([
    'INIT_SERVICES',
    'INIT_SAGAS',
    'set up a',
    'set up b',
    'RUNNING',
    'run a',
    'run b',
  ])
})

test('a failing database ends the start', async () => {
  const events = addTasks({ a: waitForInterrupt })
  const folder = createDataFolder()
  mkdirSync(join(folder, 'databases', 'appdata.db'), { recursive: true })
  const app = startApplication({}, folder)
  await app.task.done
  const { fatalError, loadingState } = app.getState().app
  expect(loadingState).toBe(LoadingState.INIT_SERVICES)
  expect(fatalError).toBeInstanceOf(Error)
  expect(events).toEqual([])
  expect(report).toHaveBeenCalledExactlyOnceWith(fatalError)
})
