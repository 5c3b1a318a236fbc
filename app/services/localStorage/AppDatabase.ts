/*
 * Opens the local database with the app's schema, and repairs a salvaged one by lowering the raw
 * data marks, then awaiting all drivers' logs.
 */
import { ResilientStore, type StorageOperation } from 'app/core/database'
import { awaitLogsOfAllDrivers } from './dailyLogs'
import { lowerRawDataMarks } from './rawDataMarks'
import { schema } from './schema'

export class AppDatabase extends ResilientStore {
  protected override readonly repairSalvaged: StorageOperation<void> = async tx => {
    await tx.dispatch(lowerRawDataMarks)
    await tx.dispatch(awaitLogsOfAllDrivers)
  }

  constructor(path: string) {
    super(path, schema)
  }
}
