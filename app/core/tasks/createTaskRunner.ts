import type { Middleware } from 'redux'
import { callAny } from './calls'
import { Runner } from './Runner'
import { step } from './step'
import { Task } from './Task'
import type { Operation, Result, TaskContext, TaskHandle } from './types'

interface TaskRunnerOptions {
  /** `getServices` reads this each time it is called, so services can be added later. */
  context: TaskContext
  /** Receives errors that no task has handled, and the stack of the task that they came from. */
  onError: (error: unknown, taskStack: string) => void
}

export interface TaskRunner {
  middleware: Middleware
  run<A extends unknown[], R>(fn: (...args: A) => R, ...args: A): TaskHandle<Result<R>>
}

export function createTaskRunner({ context, onError }: TaskRunnerOptions): TaskRunner {
  const runner = new Runner(context, onError)
  return {
    middleware: runner.middleware,
    run(fn, ...args) {
      const task = new Task(runner, callAny(fn, ...args), { name: fn.name })
      runner.enter(() => task.run())
      return task
    },
  }
}

type ServicesOf<C> = C extends { services: infer S } ? S : unknown

export function getServices(): Operation<ServicesOf<TaskContext>> {
  return step(task => (task.runner.context as { services: ServicesOf<TaskContext> }).services)
}
