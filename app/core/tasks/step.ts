import type { Step, Task } from './Task'
import type { Body, Operation } from './types'
import type { Waiter } from './Waiter'

/** Runs something immediately. No signal is thrown here. */
export function step<T>(run: (task: Task) => T): Operation<T> {
  return yieldStep(run) as Operation<T>
}

/** Waits. `start` starts the wait and returns a function that cancels it. */
export function wait<T>(start: (waiter: Waiter<T>) => () => void): Operation<T> {
  return yieldStep(task => task.wait(start)) as Operation<T>
}

function* yieldStep(run: Step): Body {
  return yield run
}
