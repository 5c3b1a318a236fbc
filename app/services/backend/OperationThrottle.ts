import { sleep } from 'app/core/async/sleep'

/** Starts operations in order, with a pause in between. They don't wait for each other to end. */
export class OperationThrottle {
  private readonly interval: number
  /** Resolves when the next operation may start. */
  private turn = Promise.resolve()

  constructor({ operationsPerSecond = 1 } = {}) {
    this.interval = 1000 / operationsPerSecond
  }

  add<T>(operation: () => Promise<T>): Promise<T> {
    const result = this.turn.then(operation)
    this.turn = this.turn.then(() => sleep(this.interval))
    return result
  }
}
