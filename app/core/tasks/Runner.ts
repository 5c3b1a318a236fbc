import type { Action } from 'app/core/store'
import type { Dispatch, Middleware } from 'redux'
import { Queue } from './Queue'
import type { Task } from './Task'

export interface Taker {
  matches(action: Action): boolean
  take(action: Action): void
  fail(error: unknown): void
}

/**
 * Runs everything that makes tasks continue, one job after another. Actions reach all tasks in the
 * order of their dispatch, and no event comes between two steps of a task.
 */
export class Runner {
  readonly takers = new Set<Taker>()
  /** Counts all jobs. If a step of a task adds jobs, the task continues after them. */
  jobCount = 0
  private readonly jobs = new Queue<() => void>()
  private isDraining = false
  private dispatchDepth = 0
  private readonly origins = new WeakMap<object, string>()

  constructor(
    readonly context: object,
    private readonly onError: (error: unknown, taskStack: string) => void,
  ) {}

  dispatch: Dispatch = () => {
    throw new Error('the task runner is not connected to a store')
  }

  readonly middleware: Middleware = store => {
    this.dispatch = store.dispatch
    return next => action => {
      let isRefused = false
      this.push(() => {
        if (!isRefused) this.deliver(action as Action)
      })
      // Subscribers of the store may also dispatch actions, but this action is delivered first.
      this.dispatchDepth++
      try {
        return next(action)
      } catch (error) {
        isRefused = true
        throw error
      } finally {
        this.dispatchDepth--
        this.drain()
      }
    }
  }

  /** Runs a job for a timer, a promise or an event. */
  enter(job: () => void) {
    this.push(job)
    this.drain()
  }

  /** Remembers which task an error came from, while the error passes from task to task. */
  remember(error: unknown, task: Task) {
    if (error instanceof Error && !this.origins.has(error)) this.origins.set(error, task.stack)
  }

  report(error: unknown, task: Task) {
    try {
      this.onError(error, (error instanceof Error && this.origins.get(error)) || task.stack)
    } catch (failure) {
      // A failed error callback must not disrupt the tasks. An unhandled rejection still makes it
      // visible.
      void Promise.reject(failure)
    }
  }

  private push(job: () => void) {
    this.jobCount++
    this.jobs.push(job)
  }

  private drain() {
    if (this.isDraining || this.dispatchDepth > 0) return
    this.isDraining = true
    try {
      for (let job = this.jobs.shift(); job; job = this.jobs.shift()) job()
    } finally {
      this.isDraining = false
    }
  }

  private deliver(action: Action) {
    const matching: Taker[] = []
    for (const taker of this.takers) {
      try {
        if (taker.matches(action)) matching.push(taker)
      } catch (error) {
        this.push(() => taker.fail(error))
      }
    }
    for (const taker of matching) taker.take(action)
  }
}
