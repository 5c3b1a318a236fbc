import type { Logging } from 'app/configureLogging'
import type { Store } from 'app/store'
import type { AppDatabase } from './localStorage/AppDatabase'

/** What an application has one of. Built once; initialised by the root task. */
export interface Services {
  logging: Logging
  /** The driver's data. */
  db: AppDatabase
  store: Store
  runSaga: Store['runSaga']
}
