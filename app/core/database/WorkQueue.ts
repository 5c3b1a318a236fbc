import { getLogger } from 'app/core/logging'

const logger = getLogger('app.core.database.store')

/** Runs one piece of work at a time, in the order of the calls. */
export class WorkQueue {
  /** The first entry is the one that is running. */
  private readonly entries: (() => Promise<() => void>)[] = []

  add<T>(work: () => Promise<T>): Promise<T> {
    return new Promise((resolve, reject) => {
      this.entries.push(() =>
        work().then(
          result => () => resolve(result),
          error => () => reject(error),
        ),
      )
      if (this.entries.length === 1) void this.run()
      else logger.debug(`database queue depth=${this.entries.length - 1}`)
    })
  }

  private async run() {
    while (this.entries.length > 0) {
      const settle = await this.entries[0]()
      this.entries.shift()
      settle()
    }
    logger.trace('done executing all pending transactions')
  }
}
