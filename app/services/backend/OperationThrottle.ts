import { sleep } from 'app/core/async/sleep'

/** Starts operations in their order, spaced apart. None waits for another to end. */
export class OperationThrottle {
  private readonly interval: number
  /** Settles when the next one may start. */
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
