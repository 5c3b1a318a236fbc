import { callAny } from './calls'
import { INTERRUPT, KILL } from './interrupts'
import { step, wait } from './step'
import { stopTasks, Task } from './Task'
import type { ErrorHandler, Operation, Result, TaskHandle } from './types'

type OneOrMore = TaskHandle | readonly TaskHandle[]

/**
 * Starts a child task, which runs up to its first wait. The parent doesn't end before the child.
 */
export function thread<A extends unknown[], R>(
  fn: (...args: A) => R,
  ...args: A
): Operation<TaskHandle<Result<R>>> {
  return step(parent => {
    const child = new Task(parent.runner, callAny(fn, ...args), { name: fn.name, parent })
    child.run()
    return child
  })
}

/** Separates a task from its parent, so that it runs on its own. */
export function detach(task: TaskHandle): Operation<void> {
  return step(() => (task as Task).detach())
}

/** Stops tasks and their children at once. They can still clean up, and `join` waits for that. */
export function kill(tasks: OneOrMore): Operation<void> {
  return step(() => stopTasks(toTasks(tasks), KILL))
}

/** Throws the interrupt signal into tasks and their children, at their current or next wait. */
export function interrupt(tasks: OneOrMore): Operation<void> {
  return step(task => stopTasks(toTasks(tasks), INTERRUPT, task.signals.shield))
}

/** Waits until a signal is thrown. */
export function waitForInterrupt(): Operation<never> {
  return wait(() => () => {})
}

/**
 * Runs a cleanup that the interrupt signal can't stop. A signal that arrives in the meantime is
 * thrown at the end, so put the whole cleanup into one shield.
 */
export function shield<A extends unknown[], R>(
  fn: (...args: A) => R,
  ...args: A
): Operation<Result<R>> {
  return runShielded(callAny(fn, ...args)) as Operation<Result<R>>
}

/**
 * Sets a handler for errors that child tasks don't handle. With null, their parents get these
 * errors.
 */
export function setErrorHandler(handler: ErrorHandler | null): Operation<void> {
  return step(task => {
    task.errorHandler = handler && (error => callAny(handler, error))
  })
}

function* runShielded(body: Operation<unknown>) {
  yield* step(task => task.signals.openShield())
  let result: unknown
  try {
    result = yield* body
  } finally {
    yield* step(task => task.signals.closeShield())
  }
  yield* step(task => {
    const signal = task.signals.takeHeld()
    if (signal) throw signal.error
  })
  return result
}

function toTasks(tasks: OneOrMore): Task[] {
  return [tasks].flat() as Task[]
}
