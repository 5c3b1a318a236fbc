/*
 * Checks how signals stop tasks: where an interrupt or a kill is thrown, what a shield holds back,
 * and when a stopped task counts as ended. Bodies run through a `runner` that is new for each test
 * and add to the shared `log`, so the expected arrays also fix the order of events. Several
 * cleanups wait for a short delay, so their entries only appear once a test has awaited `done` or
 * a body has joined the task.
 */
import { actionType } from 'app/core/store'
import { createTestRunner, never } from 'simulation/testing/taskRunner'
import { beforeEach, expect, test } from 'vitest'
import {
  all,
  call,
  delay,
  interrupt,
  isInterrupt,
  join,
  kill,
  put,
  race,
  rethrowInterrupt,
  shield,
  type TaskHandle,
  take,
  thread,
  waitForInterrupt,
} from './index'

const CLOSE = actionType('CLOSE')
const DISK_READY = actionType('DISK READY')
const GO = actionType('GO')
const INTERRUPT_ME = actionType('INTERRUPT ME')
const KILL = actionType('KILL')
const NEXT = actionType('NEXT')
const STILL_HERE = actionType('STILL HERE')

let log: string[]
let runner: ReturnType<typeof createTestRunner>

beforeEach(() => {
  log = []
  runner = createTestRunner()
})

/** Works on something that never settles, and cleans up in two steps. */
function* work(name: string) {
  try {
    yield* call(never)
  } finally {
    // A killed task throws again at its next unshielded wait, so without this shield the delay
    // would end the cleanup before anything is saved.
    yield* shield(function* () {
      yield* delay(1)
      log.push(`${name} saved`)
    })
    yield* shield(() => log.push(`${name} closed`))
  }
}

/**
 * Has no shield of its own, so a signal that reached it would end it at the delay and leave no
 * entry.
 */
function* cleanUp() {
  yield* delay(1)
  log.push('cleaned up')
}

test('interrupting a group whose body has ended lets its children clean up before `join` returns', async () => {
  await runner.run(function* () {
    const group = yield* thread(function* () {
      yield* thread(work, 'a')
      yield* thread(work, 'b')
    })
    // Only the two children keep the group running by now. Their cleanups wait for a delay, so
    // `interrupted` is logged before either of them has saved.
    yield* interrupt(group)
    log.push('interrupted')
    yield* join(group)
    log.push('joined')
  }).done
  expect(log).toEqual(['interrupted', 'a saved', 'a closed', 'b saved', 'b closed', 'joined'])
  expect(runner.errors).toEqual([])
})

test('an interrupt is thrown once, at the next wait and not at immediate steps', async () => {
  await runner.run(function* () {
    const task: TaskHandle = yield* thread(function* () {
      yield* take(GO)
      // The other thread answers this by interrupting the task that sends it. The next `put` is no
      // wait, so it still goes through, and `call(never)` is the first step that throws the
      // signal.
      yield* put({ type: INTERRUPT_ME })
      yield* put({ type: STILL_HERE })
      try {
        yield* call(never)
      } catch (error) {
        log.push(`interrupted: ${isInterrupt(error)}`)
      }
      yield* delay(1)
      return 'went on'
    })
    yield* thread(function* () {
      yield* take(INTERRUPT_ME)
      yield* interrupt(task)
    })
    yield* put({ type: GO })
    log.push(`${yield* join(task)}`)
  }).done
  expect(log).toEqual(['interrupted: true', 'went on'])
  expect(runner.store.getState()).toContain('STILL HERE')
})

test("an interrupt doesn't affect tasks that are started later", async () => {
  await runner.run(function* () {
    const group = yield* thread(function* () {
      try {
        yield* waitForInterrupt()
      } finally {
        yield* thread(cleanUp)
      }
    })
    yield* interrupt(group)
    yield* join(group)
  }).done
  expect(log).toEqual(['cleaned up'])
})

test("an interrupted task doesn't continue because another one has ended", async () => {
  await runner.run(function* () {
    const group = yield* thread(function* () {
      const first = yield* thread(waitForInterrupt)
      yield* thread(function* () {
        // The interrupt also ends `first`, which would normally let this `join` return. The signal
        // has to win, or a stopped task would log `went on`.
        yield* join(first)
        log.push('went on')
      })
    })
    yield* interrupt(group)
    yield* join(group)
  }).done
  expect(log).toEqual([])
})

test('a shield delays a signal until it closes, even for tasks started inside it', async () => {
  await runner.run(function* () {
    const task = yield* thread(function* () {
      yield* take(GO)
      yield* put({ type: INTERRUPT_ME })
      // The signal has already arrived. Entering the shield must not throw it.
      yield* shield(function* () {
        const child = yield* thread(cleanUp)
        yield* all([cleanUp(), join(child)])
        log.push('shield ends')
      })
      log.push('went on')
    })
    yield* thread(function* () {
      yield* take(INTERRUPT_ME)
      yield* interrupt(task)
    })
    yield* put({ type: GO })
    // Sends a second interrupt while the shield is open. The throw at the end of the shield then
    // skips `went on`.
    yield* interrupt(task)
    yield* join(task)
  }).done
  expect(log).toEqual(['cleaned up', 'cleaned up', 'shield ends'])
})

test('a task started in a shield can be interrupted after the shield has closed', async () => {
  await runner.run(function* () {
    const task = yield* thread(function* () {
      yield* shield(function* () {
        yield* thread(work, 'child')
        yield* take(CLOSE)
      })
    })
    yield* interrupt(task)
    // Longer than the delay of 1 in `work`, so a signal that got through the shield would have
    // left `child saved` in the log.
    yield* delay(2)
    expect(log).toEqual([])
    yield* put({ type: CLOSE })
    yield* join(task)
  }).done
  expect(log).toEqual(['child saved', 'child closed'])
})

test('a cleanup can interrupt and join a task that it has started', async () => {
  await runner.run(function* () {
    yield* shield(function* () {
      const helper = yield* thread(work, 'helper')
      // Comes from inside the shield in which the helper was started, so that shield must not hold
      // it back. Otherwise `join` would wait for a helper that never ends.
      yield* interrupt(helper)
      yield* join(helper)
    })
  }).done
  expect(log).toEqual(['helper saved', 'helper closed'])
})

test("a task killed inside a nested body completes its cleanup, and the caller doesn't continue", async () => {
  await runner.run(function* () {
    const task = yield* thread(function* () {
      try {
        yield* work('inner')
        log.push('went on')
      } catch {
        // Even a body that catches the kill only continues to its next wait.
        yield* call(never)
        log.push('went on')
      }
    })
    yield* kill(task)
    log.push('killed')
    yield* join(task)
    log.push('joined')
  }).done
  expect(log).toEqual(['killed', 'inner saved', 'inner closed', 'joined'])
})

test("a kill breaks an open shield, but the end of a race doesn't", async () => {
  function* save(name: string) {
    yield* shield(function* () {
      yield* take(DISK_READY)
      log.push(`${name} saved`)
    })
  }
  const { done } = runner.run(function* () {
    yield* race({ saving: save('loser'), next: take(NEXT) })
    const task = yield* thread(save, 'killed')
    yield* kill(task)
    yield* join(task)
    log.push('joined')
  })
  runner.send(NEXT)
  // `DISK_READY` hasn't been sent yet, so `join` only returned because the kill broke the shield.
  // The loser of the race still waits in its own shield and keeps `done` from settling.
  expect(log).toEqual(['joined'])
  runner.send(DISK_READY)
  await done
  expect(log).toEqual(['joined', 'loser saved'])
})

test('a race continues at once, and its task ends after the losers have cleaned up', async () => {
  const task = runner.run(function* () {
    const { winner, loser } = yield* race({ winner: take(GO), loser: work('loser') })
    log.push(`${winner?.type} ${loser}`)
  })
  runner.send(GO)
  expect(log).toEqual(['GO undefined'])
  await task.done
  expect(log).toEqual(['GO undefined', 'loser saved', 'loser closed'])
})

test('a task that causes its own kill with a dispatch stops at its next wait', async () => {
  const { dispatch } = runner.store
  const victim = runner.run(function* () {
    yield* take(GO)
    // Dispatches while the victim's own generator is running. A running generator can't be thrown
    // into, so the kill takes effect at `delay(0)`, and the line after this one still runs.
    dispatch({ type: KILL })
    log.push('until the next wait')
    yield* delay(0)
    log.push('went on')
  })
  runner.run(function* () {
    yield* take(KILL)
    yield* kill(victim)
  })
  runner.send(GO)
  await victim.done
  expect(log).toEqual(['until the next wait'])
})

test('a killed task leaves no new task running', async () => {
  const task = runner.run(function* () {
    try {
      yield* call(never)
    } finally {
      // Unlike after an interrupt, a child that starts this late is stopped too. Left alone, it
      // would wait for `never`, and `done` wouldn't settle.
      yield* thread(work, 'late')
    }
  })
  task.cancel()
  await task.done
  expect(log).toEqual(['late saved', 'late closed'])
})

test("a task that keeps catching its kill is abandoned, so that it doesn't freeze the app", () => {
  const task = runner.run(function* stubborn() {
    while (true) {
      try {
        yield* call(never)
      } catch {}
    }
  })
  task.cancel()
  // Checked without an await, because `cancel` itself has to give up on the loop before it
  // returns. The reported error names the generator function.
  expect(task.isRunning()).toBe(false)
  expect(runner.errors).toEqual([new Error('stubborn caught its own end and went on')])
})

test('canceling a task from outside stops its children too, and `done` resolves with undefined', async () => {
  const task = runner.run(function* () {
    yield* thread(work, 'child')
    try {
      yield* call(never)
    } catch (error) {
      // Throws the signal on, so the line below is only reached for real failures. For other
      // errors it returns normally, as the last check shows.
      rethrowInterrupt(error)
      log.push('taken for a failure')
    }
    return 'result'
  })
  task.cancel()
  expect(task.isRunning()).toBe(true)
  expect(await task.done).toBeUndefined()
  expect(task.isRunning()).toBe(false)
  expect(log).toEqual(['child saved', 'child closed'])
  expect(() => rethrowInterrupt(new Error('other'))).not.toThrow()
})
