import { LocalStore, type StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { rewriteAppState } from './appState'
import { awaitLogsOfAllDrivers, mendDailyLogIndex } from './dailyLogs'
import { lowerRawDataMarks } from './rawDataMarks'
import { schema } from './schema'

const logger = getLogger('app.services.localStorage.ops')

export class AppDatabase extends LocalStore {
  protected override readonly mendSalvaged: StorageOperation<void> = async tx => {
    await tx.dispatch(lowerRawDataMarks)
    await tx.dispatch(awaitLogsOfAllDrivers)
  }

  constructor(path: string) {
    super(path, schema)
  }

  override async initialize(options?: Parameters<LocalStore['initialize']>[0]) {
    await super.initialize(options)
    // SQLite doesn't notice a wrong bit in its indexes. Nobody would be logged in any more, or a log would
    // replace that of another day.
    for (const mendIndex of [rewriteAppState, mendDailyLogIndex]) {
      await this.dispatch(mendIndex).catch(error => {
        logger.warn(`an index stays as it is, error=${describeError(error)}`)
      })
    }
  }
}
