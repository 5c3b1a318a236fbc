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
 * Does everything that sets tasks going one after the other: actions reach all tasks in the order
 * of their dispatch, and no event gets between two steps of a task.
 */
export class Runner {
  readonly takers = new Set<Taker>()
  /** Grows with every job; a task that made it grow goes on behind those jobs. */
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
      // The reducers' subscribers may dispatch as well; this action still comes first.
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

  /** The way in for timers, promises and events. */
  enter(job: () => void) {
    this.push(job)
    this.drain()
  }

  /** Keeps where an error first came from while it climbs from task to task. */
  remember(error: unknown, task: Task) {
    if (error instanceof Error && !this.origins.has(error)) this.origins.set(error, task.stack)
  }

  report(error: unknown, task: Task) {
    try {
      this.onError(error, (error instanceof Error && this.origins.get(error)) || task.stack)
    } catch (failure) {
      // It must not tear the tasks apart; as an unhandled rejection it is still seen.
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
