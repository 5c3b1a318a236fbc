import type { Step, Task } from './Task'
import type { Body, Operation } from './types'
import type { Waiter } from './Waiter'

/** Something done at once, at which no signal is thrown. */
export function step<T>(run: (task: Task) => T): Operation<T> {
  return yieldStep(run) as Operation<T>
}

/** `start` begins the wait and returns how to give it up. */
export function wait<T>(start: (waiter: Waiter<T>) => () => void): Operation<T> {
  return yieldStep(task => task.wait(start)) as Operation<T>
}

function* yieldStep(run: Step): Body {
  return yield run
}
