import type { Task } from './Task'

/** One wait of a task. Only the first thing that ends it counts. */
export class Waiter<T = unknown> {
  /** Cancels what the wait has started. Undefined while it is starting. */
  stop?: () => void
  outcome: unknown
  hasFailed = false

  constructor(readonly task: Task) {}

  get isOpen() {
    return this.task.waiter === this
  }

  resume(value: T) {
    this.task.endWait(this, value, false)
  }

  fail(error: unknown) {
    this.task.endWait(this, error, true)
  }
}
