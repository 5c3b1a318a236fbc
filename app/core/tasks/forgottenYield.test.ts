import { spawnSync } from 'node:child_process'
import { actionType } from 'app/core/store'
import {
  actionChannel,
  all,
  type Channel,
  call,
  callInThread,
  delay,
  detach,
  eventChannel,
  flush,
  getServices,
  interrupt,
  join,
  kill,
  put,
  putResolve,
  race,
  setErrorHandler,
  shield,
  type TaskHandle,
  take,
  takeEvery,
  thread,
  waitForInterrupt,
} from 'app/core/tasks'
import { createTestRunner } from 'simulation/testing/taskRunner'
import { expect, test } from 'vitest'

const A = actionType('A')

// If the linter reports nothing, it calls the suppression unnecessary, which fails the test.
test('the linter reports every operation without `yield*`', () => {
  const noop = () => {}
  const task = {} as TaskHandle
  const channel = {} as Channel<string>

  // biome-ignore lint/nursery/noFloatingPromises: meant
  actionChannel(A)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  all([take(A)])
  // biome-ignore lint/nursery/noFloatingPromises: meant
  call(noop)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  callInThread(noop)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  delay(1)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  detach(task)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  eventChannel(() => noop)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  flush(channel)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  getServices()
  // biome-ignore lint/nursery/noFloatingPromises: meant
  interrupt(task)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  join(task)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  kill(task)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  put({ type: A })
  // biome-ignore lint/nursery/noFloatingPromises: meant
  putResolve(noop)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  race({ a: take(A) })
  // biome-ignore lint/nursery/noFloatingPromises: meant
  setErrorHandler(null)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  shield(noop)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  take(A)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  takeEvery(A, noop)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  thread(noop)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  waitForInterrupt()

  const args = ['lint', '--error-on-warnings', import.meta.filename]
  const { status, stderr } = spawnSync('node_modules/.bin/biome', args, { encoding: 'utf8' })
  expect(status, stderr).toBe(0)
}, 30_000)

test('a `yield` that should be a `yield*` fails the task', async () => {
  const { run } = createTestRunner()
  const task = run(function* watch() {
    yield take(A)
  })
  await expect(task.done).rejects.toThrow('watch has a yield that should be a yield*')
})
