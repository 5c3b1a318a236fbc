/*
 * Checks how tasks receive actions and events: which ones a pattern or channel lets through, in
 * which order they arrive, and what happens when a dispatch or a predicate fails. Watchers start
 * first and run up to their first `take`, then a test sends actions and compares the shared `log`.
 * Many checks follow `send` without an await, so they also require that waiting tasks react before
 * it returns.
 */
import { actionType } from 'app/core/store'
import { createTestRunner } from 'simulation/testing/taskRunner'
import { beforeEach, expect, test, vi } from 'vitest'
import {
  actionChannel,
  all,
  buffers,
  type Channel,
  delay,
  eventChannel,
  flush,
  getServices,
  put,
  putResolve,
  race,
  take,
  takeEvery,
  thread,
} from './index'

const A = actionType('A')
const ANSWER = actionType('ANSWER')
const B = actionType('B')
const C = actionType('C')
const END = actionType('END')
const FAILURE = actionType('FAILURE')
const N = actionType<{ n: number }>('N')
const START = actionType('START')
const STARTED = actionType('STARTED')
const TRIGGER = actionType('TRIGGER')

let log: string[]
let runner: ReturnType<typeof createTestRunner>

beforeEach(() => {
  log = []
  runner = createTestRunner({ name: 'services' })
})

const isLoud = (action: { type: string }): action is { type: string; volume: number } =>
  'volume' in action

test.each([
  ['a type', B, ['B']],
  ['a list', [B, isLoud], ['B', 'C']],
  ['a predicate', isLoud, ['C']],
])('%s decides which actions are taken', (_, pattern, taken) => {
  runner.run(() => takeEvery(pattern, action => log.push(action.type)))
  runner.send(A, B)
  runner.store.dispatch({ type: C, volume: 11 })
  expect(log).toEqual(taken)
})

test('if a watcher reacts to A by dispatching B, another watcher sees A before B', () => {
  runner.run(function* () {
    yield* take(A)
    yield* put({ type: B })
    log.push('first goes on')
  })
  runner.run(function* () {
    while (true) log.push((yield* take([A, B])).type)
  })
  runner.send(A)
  // The second watcher gets A and waits again before B is delivered. `first goes on` comes last,
  // because `put` only returns after the other watcher has reacted to B.
  expect(log).toEqual(['A', 'B', 'first goes on'])
})

test('an action dispatched by a subscriber of the store arrives after the one that it reacts to', () => {
  const unsubscribe = runner.store.subscribe(() => {
    // Has to come before the dispatch, because B notifies the subscribers again and this one would
    // keep sending B without end.
    unsubscribe()
    runner.send(B)
  })
  runner.run(() => takeEvery([A, B], action => log.push(action.type)))
  runner.send(A)
  expect(log).toEqual(['A', 'B'])
})

test('a new thread starts waiting before its parent sees another action', () => {
  runner.run(function* () {
    while (true) {
      yield* take(A)
      yield* thread(function* () {
        // This leads the other task to send B at once. The child has to reach its `take` before B
        // is delivered, or it would miss B and the log would stay empty.
        yield* put({ type: STARTED })
        log.push((yield* take([A, B])).type)
      })
    }
  })
  runner.run(function* () {
    yield* take(STARTED)
    yield* put({ type: B })
  })
  runner.send(A)
  expect(log).toEqual(['B'])
})

test('an answer dispatched during the trigger is seen by a wait that starts with the trigger', async () => {
  runner.run(() => takeEvery(TRIGGER, () => runner.send(ANSWER)))
  const task = runner.run(function* () {
    // The answer is dispatched while the trigger is still being handled. A `take` placed after the
    // `put` could start too late for it, so both belong to one `all`.
    const [{ answer }] = yield* all([
      race({ answer: take(ANSWER), failure: take(FAILURE) }),
      put({ type: TRIGGER }),
    ])
    return answer?.type
  })
  expect(await task.done).toBe('ANSWER')
})

test("a task doesn't take an action that it dispatched earlier", () => {
  runner.run(function* () {
    yield* take(START)
    runner.send(A)
    // The pattern matches A too, but A was sent before this wait began, so only the later B may
    // end it.
    log.push((yield* take([A, B])).type)
  })
  runner.send(START, B)
  expect(log).toEqual(['B'])
})

test("`putResolve` waits for an asynchronous action, but `put` doesn't", async () => {
  const load = () => async () => {
    await null
    log.push('loaded')
    return 5
  }
  await runner.run(function* () {
    yield* put(load())
    log.push('put')
    log.push(`result ${yield* putResolve(load())}`)
  }).done
  expect(log).toEqual(['put', 'loaded', 'loaded', 'result 5'])
})

test('an action that the reducers reject reaches no task, and `put` throws the error', async () => {
  runner.run(
    takeEvery,
    () => true,
    () => log.push('taken'),
  )
  const task = runner.run(function* () {
    // Has no type, so the store throws before the action gets to the watcher above, which would
    // accept anything. The cast only satisfies the compiler.
    yield* put({} as never)
  })
  await expect(task.done).rejects.toThrow('undefined "type" property')
  expect(log).toEqual([])
})

test('a predicate that throws an error only fails the task that waits for it', () => {
  runner.run(function* () {
    // The error goes to the waiter of this `take` and fails its task. The other watcher must still
    // get the same A.
    yield* take(() => {
      throw new Error('predicate')
    })
  })
  runner.run(() => takeEvery(A, () => log.push('taken')))
  runner.send(A)
  expect(log).toEqual(['taken'])
  expect(runner.errors).toEqual([new Error('predicate')])
})

test.each([
  ['expanding', buffers.expanding(), [1, 2, 3, 4]],
  ['sliding', buffers.sliding(2), [3, 4]],
  ['dropping', buffers.dropping(1), [1]],
])('a %s buffer keeps the right actions', async (_, buffer, kept) => {
  const items = await runner.run(function* () {
    const channel = yield* actionChannel(N, buffer)
    // Nobody takes from the channel meanwhile, so the buffer alone decides what is left. With 1 to
    // 4, `sliding(2)` drops the oldest and keeps 3 and 4, while `dropping(1)` is full after 1.
    for (const n of [1, 2, 3, 4]) yield* put({ type: N, n })
    return yield* flush(channel)
  }).done
  expect(items?.map(action => action.n)).toEqual(kept)
})

test('an event channel delivers each event once, and unsubscribes with the task that opened it', async () => {
  let emit = (_: number) => {}
  const unsubscribe = vi.fn()
  let opened: Channel<number> | undefined
  const task = runner.run(function* () {
    const channel = yield* eventChannel<number>(listener => {
      emit = listener
      return unsubscribe
    })
    opened = channel
    yield* thread(function* () {
      const { item } = yield* race({ item: take(channel), timeout: delay(1000) })
      // The race takes 1 and this `take` gets 2. Nothing waits for 3, so it stays in the channel
      // for the reader below.
      log.push(`${item} ${yield* take(channel)}`)
      yield* take(END)
    })
  })
  emit(1)
  emit(2)
  emit(3)
  expect(log).toEqual(['1 2'])
  // The body that opened the channel has ended, but its child still waits for END, so the
  // subscription has to stay.
  expect(unsubscribe).not.toHaveBeenCalled()
  runner.send(END)
  await task.done
  expect(unsubscribe).toHaveBeenCalledOnce()

  // The remaining item can still be taken. After that, waiting for another one would never end.
  const reader = runner.run(function* () {
    log.push(`${yield* take(opened!)}`)
    yield* take(opened!)
  })
  await expect(reader.done).rejects.toThrow('the channel is closed')
  expect(log).toEqual(['1 2', '3'])
})

test('a delay uses the timers that are global when it starts', async () => {
  // Replaces the timer long after the modules were loaded. A `delay` that had stored `setTimeout`
  // on import would bypass the spy.
  const replaced = vi.spyOn(globalThis, 'setTimeout')
  expect(await runner.run(delay, 0).done).toBe(true)
  expect(replaced).toHaveBeenCalledOnce()
  replaced.mockRestore()
})

test('`getServices` returns the services of the runner', async () => {
  expect(await runner.run(getServices).done).toEqual({ name: 'services' })
})

test('a task can be a function, an async function or a generator', async () => {
  const tasks = [
    runner.run(Math.max, 1, 2),
    runner.run(async (text: string) => text, 'async'),
    runner.run(function* (n: number) {
      // `delay` returns true, so the result is `n`.
      return (yield* delay(0)) && n
    }, 3),
  ]
  expect(await Promise.all(tasks.map(task => task.done))).toEqual([2, 'async', 3])
})
