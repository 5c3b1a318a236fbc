/*
 * Checks where an error goes once a task has failed: to whoever waits for that task, to an error
 * handler above it, to its parent, or to the runner's list of errors. Each test runs a small tree
 * of tasks and awaits the outermost one, which ends only after its remaining children. The shared
 * log then shows which steps ran and in what order.
 */
import { actionType } from 'app/core/store'
import { createTestRunner, never } from 'simulation/testing/taskRunner'
import { beforeEach, expect, test } from 'vitest'
import {
  call,
  callInThread,
  delay,
  detach,
  join,
  kill,
  put,
  putResolve,
  race,
  setErrorHandler,
  shield,
  take,
  thread,
} from './index'

const HANDLED = actionType('HANDLED')
const NEVER = actionType('NEVER')
const START = actionType('START')

const failure = new Error('disk full')

let log: string[]
let runner: ReturnType<typeof createTestRunner>

beforeEach(() => {
  log = []
  runner = createTestRunner()
})

/**
 * The timer delays the failure until the parent has reached its next wait or returned.
 */
function* fail() {
  yield* delay(0)
  throw failure
}

/**
 * When killed, this logs only after a shielded delay, so "stopped" in the log proves that the
 * parent waited for the cleanup.
 */
function* work() {
  try {
    yield* call(never)
  } finally {
    yield* shield(delay, 1)
    log.push('stopped')
  }
}

/**
 * HANDLED is delivered before the verdict is returned, so a task that takes it runs while the
 * failed task is still undecided.
 */
function* handle(error: unknown) {
  yield* delay(0)
  log.push(`handler: ${(error as Error).message}`)
  yield* put({ type: HANDLED })
  return true
}

test.each<[string, () => Generator]>([
  ['callInThread', () => callInThread(fail)],
  [
    'callInThread, failing at once',
    () =>
      callInThread(() => {
        // This throws while the wait is still starting. It is caught because the child is joined
        // before it runs.
        throw failure
      }),
  ],
  [
    'join',
    function* () {
      yield* join(yield* thread(fail))
    },
  ],
  [
    'join of several',
    function* () {
      yield* join([yield* thread(delay, 5), yield* thread(fail)])
    },
  ],
  [
    'join in a race',
    function* () {
      // Here the joiner is the race's branch, not the parent of the failed task. The search for a
      // joining parent climbs from the branch to find it.
      yield* race({ task: join(yield* thread(fail)), other: take(NEVER) })
    },
  ],
  ['race', () => race({ task: fail(), other: take(NEVER) })],
  ['putResolve', () => putResolve(() => Promise.reject(failure))],
])('%s throws the original error, without asking the error handler', async (_, wait) => {
  await runner.run(function* () {
    yield* setErrorHandler(handle)
    try {
      yield* wait()
    } catch (error) {
      log.push(`caught: ${error === failure}`)
    }
  }).done
  expect(log).toEqual(['caught: true'])
})

test('a handler that returns true lets the sibling tasks continue, and only `join` throws the error', async () => {
  await runner.run(function* () {
    yield* setErrorHandler(handle)
    yield* thread(function* () {
      const task = yield* thread(fail)
      yield* take(HANDLED)
      log.push('parent goes on')
      try {
        // The failed task can't end before the verdict, so this join is registered in time. The
        // verdict only spares the parent, and the joiner still gets the error.
        yield* join(task)
      } catch (error) {
        log.push(`join: ${(error as Error).message}`)
      }
    })
  }).done
  expect(log).toEqual(['handler: disk full', 'parent goes on', 'join: disk full'])
  expect(runner.errors).toEqual([])
})

test.each([
  ['without a handler', null],
  ['when the handler returns false', () => false],
  [
    'when the handler fails',
    () => {
      throw new Error('handler')
    },
  ],
])('%s, an error fails the parent, which stops its other children', async (_, handler) => {
  const task = runner.run(function* main() {
    yield* setErrorHandler(handler)
    yield* thread(work)
    yield* thread(fail)
    yield* take(NEVER)
  })
  await expect(task.done).rejects.toBe(failure)
  expect(log).toEqual(['stopped'])
  // A failing handler's own error is reported first, so only the last entry is compared.
  expect(runner.errors.at(-1)).toBe(failure)
  expect(runner.stacks.at(-1)).toBe('    at fail\n    at main')
})

test("a child's error is thrown at the next wait of its parent, but not during the parent's cleanup", async () => {
  await runner
    .run(function* () {
      yield* thread(fail)
      // The child started outside this shield, so its failure is held until the shield closes and
      // is then thrown here. "went on" is never logged.
      yield* shield(function* () {
        yield* delay(5)
        log.push('cleaned up')
      })
      log.push('went on')
    })
    .done.catch(error => log.push(error.message))
  expect(log).toEqual(['cleaned up', 'disk full'])
})

test("a child that fails after its parent's body has ended fails the parent", async () => {
  const task = runner.run(function* () {
    yield* thread(work)
    yield* thread(fail)
  })
  await expect(task.done).rejects.toBe(failure)
  expect(log).toEqual(['stopped'])
})

test('an error handler can kill the tasks that have failed and wait for their end', async () => {
  await runner.run(function* () {
    const group = yield* thread(function* () {
      yield* take(START)
      yield* thread(work)
      yield* thread(fail)
    })
    yield* setErrorHandler(function* () {
      // The failed task awaits this handler's verdict, and the group awaits that task. The kill
      // drops the wait for the verdict, without which the join below would never end.
      yield* kill(group)
      yield* join(group)
      log.push('joined')
      return true
    })
    runner.send(START)
  }).done
  expect(log).toEqual(['stopped', 'joined'])
  expect(runner.errors).toEqual([])
})

test("a detached task outlives its parent, which isn't affected if it fails", async () => {
  await runner.run(function* () {
    yield* detach(yield* thread(fail))
  }).done
  // The detached task's timer hasn't fired yet. Later it has no parent to fail, so its error goes
  // to the runner.
  expect(runner.errors).toEqual([])
  await new Promise(resolve => setTimeout(resolve, 5))
  expect(runner.errors).toEqual([failure])
})
