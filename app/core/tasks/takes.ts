import { buffers, Channel } from './Channel'
import type { Taker } from './Runner'
import { step, wait } from './step'
import type { Task } from './Task'
import { thread } from './threads'
import type { Matching, Operation, Pattern, Predicate, TaskHandle } from './types'

/** Waits for the next matching action, or for the next item of a channel. */
export function take<T>(channel: Channel<T>): Operation<T>
export function take<const P extends Pattern>(pattern: P): Operation<Matching<P>>
export function take(source: Channel<unknown> | Pattern): Operation<unknown> {
  if (source instanceof Channel) return wait(waiter => source.take(waiter))
  const matches = toPredicate(source)
  return wait<unknown>(waiter =>
    listen(waiter.task, {
      matches,
      take: action => waiter.resume(action),
      fail: error => waiter.fail(error),
    }),
  )
}

/** Starts a child task for every matching action, which is passed as the last argument. */
export function takeEvery<A extends unknown[], T>(
  channel: Channel<T>,
  fn: (...args: [...A, T]) => unknown,
  ...args: A
): Operation<TaskHandle>
export function takeEvery<A extends unknown[], const P extends Pattern>(
  pattern: P,
  fn: (...args: [...A, Matching<P>]) => unknown,
  ...args: A
): Operation<TaskHandle>
export function takeEvery(
  source: Channel<unknown> | Pattern,
  fn: (...args: never[]) => unknown,
  ...args: unknown[]
): Operation<TaskHandle> {
  return thread(function* takeEvery() {
    while (true) {
      const item = yield* take(source as Pattern)
      yield* thread(fn, ...([...args, item] as never[]))
    }
  })
}

/** Opens a channel that keeps matching actions from now on, until they are taken. */
export function actionChannel<const P extends Pattern>(
  pattern: P,
  buffer = buffers.expanding(),
): Operation<Channel<Matching<P>>> {
  return step(task => {
    const channel = new Channel<Matching<P>>(task, buffer)
    channel.disconnect = listen(task, {
      matches: toPredicate(pattern),
      take: action => channel.put(action as Matching<P>),
      fail: error => task.receive(error),
    })
    return channel
  })
}

/**
 * Opens a channel that keeps what `subscribe` emits until it is taken. The function that
 * `subscribe` returns ends the subscription.
 */
export function eventChannel<T>(
  subscribe: (emit: (item: T) => void) => () => void,
  buffer = buffers.expanding(),
): Operation<Channel<T>> {
  return step(task => {
    const channel = new Channel<T>(task, buffer)
    channel.disconnect = subscribe(item => task.runner.enter(() => channel.put(item)))
    return channel
  })
}

/** Takes all items that are waiting in a channel. */
export function flush<T>(channel: Channel<T>): Operation<T[]> {
  return step(() => channel.flush())
}

function listen({ runner }: Task, taker: Taker): () => void {
  runner.takers.add(taker)
  return () => runner.takers.delete(taker)
}

function toPredicate(pattern: Pattern): Predicate {
  if (typeof pattern === 'function') return pattern
  if (typeof pattern === 'string') return action => action.type === pattern
  const predicates = pattern.map(toPredicate)
  return action => predicates.some(matches => matches(action))
}
