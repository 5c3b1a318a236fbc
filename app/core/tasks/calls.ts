import { isPromise } from 'app/core/async/isPromise'
import type { ActionWith } from 'app/core/store'
import { step, wait } from './step'
import { PARKED } from './Task'
import type { Body, FunctionAction, Operation, Result } from './types'
import type { Waiter } from './Waiter'

/** Calls a function that returns a promise, and waits for the result. */
export function call<A extends unknown[], R>(
  fn: (...args: A) => PromiseLike<R>,
  ...args: A
): Operation<R> {
  return callAny(fn, ...args) as Operation<R>
}

/** Runs a function. If it returns a task body or a promise, waits for the result. */
export function callAny<A extends unknown[], R>(
  fn: (...args: A) => R,
  ...args: A
): Operation<Result<R>> {
  return runCall(fn, args) as Operation<Result<R>>
}

/** Dispatches an action. Tasks that take it run before this task continues. */
export function put<Payload>(action: ActionWith<Payload> | FunctionAction): Operation<void> {
  return runPut(action) as Operation<void>
}

/** Dispatches a function action. If it is asynchronous, waits for its result. */
export function putResolve<R>(action: FunctionAction<R>): Operation<Awaited<R>> {
  return runPutResolve(action) as Operation<Awaited<R>>
}

export function delay(milliseconds: number): Operation<true> {
  return wait(waiter => {
    // Look up the global timers each time, because they are replaced when the app starts.
    const timer = setTimeout(
      () => waiter.task.runner.enter(() => waiter.resume(true)),
      milliseconds,
    )
    return () => clearTimeout(timer)
  })
}

function* runCall<A extends unknown[]>(fn: (...args: A) => unknown, args: A) {
  const result = fn(...args)
  if (isBody(result)) return yield* result
  return isPromise(result) ? yield* settle(result) : result
}

function* runPut(action: unknown) {
  yield* dispatch(action)
}

function* runPutResolve(action: unknown) {
  const result = yield* dispatch(action)
  return isPromise(result) ? yield* settle(result) : result
}

function dispatch(action: unknown): Operation<unknown> {
  return step(task => {
    const result = task.runner.dispatch(action as never)
    task.runner.enter(() => task.run(result))
    return PARKED
  })
}

function settle(promise: PromiseLike<unknown>): Operation<unknown> {
  let waiter: Waiter | undefined
  // Listen even if a signal prevents the wait from starting, so that a failure isn't an unhandled
  // rejection.
  Promise.resolve(promise).then(
    value => waiter?.task.runner.enter(() => waiter?.resume(value)),
    error => waiter?.task.runner.enter(() => waiter?.fail(error)),
  )
  return wait(started => {
    waiter = started
    return () => {
      waiter = undefined
    }
  })
}

function isBody(value: unknown): value is Body {
  return typeof (value as Body | undefined)?.next === 'function'
}
