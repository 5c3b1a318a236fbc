import type { Task } from './Task'

/** One wait of a task. Whatever ends it first counts, the rest is ignored. */
export class Waiter<T = unknown> {
  /** Gives up what the wait has begun. Unset while it begins. */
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
