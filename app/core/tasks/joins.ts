import { callAny } from './calls'
import { wait } from './step'
import { Task } from './Task'
import type { Body, Operation, Result, TaskHandle } from './types'
import type { Waiter } from './Waiter'

type Branches = Record<string, Body>

/**
 * Has one member for each branch that can win. If one result is set, the compiler knows that the
 * others aren't.
 */
type Winner<B extends Branches> = {
  [K in keyof B]: { [P in K]: Result<B[P]> } & { [P in Exclude<keyof B, K>]?: undefined }
}[keyof B]

type Results<L extends readonly Body[]> = { -readonly [I in keyof L]: Result<L[I]> }

/** Runs a function as a child task and waits for its result. */
export function callInThread<A extends unknown[], R>(
  fn: (...args: A) => R,
  ...args: A
): Operation<Result<R>> {
  return wait(waiter => {
    const parent = waiter.task
    const child = new Task(parent.runner, callAny(fn, ...args), { name: fn.name, parent })
    const leave = watch(waiter, child, result => waiter.resume(result as Result<R>))
    child.run()
    return leave
  })
}

/** Waits until tasks and their children have ended. If one has failed, throws its error. */
export function join<T>(task: TaskHandle<T>): Operation<T | undefined>
export function join(tasks: readonly TaskHandle[]): Operation<unknown[]>
export function join(tasks: TaskHandle | readonly TaskHandle[]): Operation<unknown> {
  return wait(waiter =>
    isList(tasks)
      ? collect(waiter, tasks, (task, onResult) => watch(waiter, task as Task, onResult))
      : watch(waiter, tasks as Task, result => waiter.resume(result)),
  )
}

/**
 * Waits for the first of several operations, and stops the others. The result is an object with the
 * winner's name as its only key.
 */
export function race<B extends Branches>(branches: B): Operation<Winner<B>> {
  return wait(waiter => {
    const stops = Object.entries(branches).map(([name, body]) =>
      startBranch(waiter, body, result => waiter.resume({ [name]: result } as Winner<B>)),
    )
    return () => {
      for (const stop of stops) stop()
    }
  })
}

/** Starts all operations of a list in this order, and waits for all of them. */
export function all<const L extends readonly Body[]>(bodies: L): Operation<Results<L>> {
  return wait(waiter =>
    collect(waiter, bodies, (body, onResult) => startBranch(waiter, body, onResult)),
  )
}

/** Passes a task's result to `onResult`. If the task fails, its error ends the wait. */
function watch(waiter: Waiter<never>, task: Task, onResult: (result: unknown) => void) {
  const onEnd = () => (task.hasFailed ? waiter.fail(task.outcome) : onResult(task.outcome))
  return task.join({ by: waiter.task, onEnd })
}

function startBranch(waiter: Waiter<never>, body: Body, onResult: (result: unknown) => void) {
  if (!waiter.isOpen) return () => {}
  const parent = waiter.task
  const branch = new Task(parent.runner, body, { name: 'branch', parent, isBranch: true })
  const leave = watch(waiter, branch, onResult)
  branch.run()
  return () => {
    leave()
    if (branch.isRunning()) parent.abandon([branch])
  }
}

/** Ends the wait with a list of all results once every item has one. */
function collect<I, T extends readonly unknown[]>(
  waiter: Waiter<T>,
  items: readonly I[],
  begin: (item: I, onResult: (result: unknown) => void) => () => void,
) {
  const results: unknown[] = new Array(items.length)
  let missing = items.length
  if (missing === 0) waiter.resume(results as never)
  const stops = items.map((item, index) =>
    begin(item, result => {
      results[index] = result
      if (--missing === 0) waiter.resume(results as never)
    }),
  )
  return () => {
    for (const stop of stops) stop()
  }
}

function isList<T>(value: T | readonly T[]): value is readonly T[] {
  return Array.isArray(value)
}
