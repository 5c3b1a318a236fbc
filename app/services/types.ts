import type { Logging } from 'app/configureLogging'
import type { Store } from 'app/store'
import type { Backend } from './backend/types'
import type { DeviceManager } from './eld/DeviceManager'
import type { GeoDatabase } from './GeoDatabase'
import type { AppDatabase } from './localStorage/AppDatabase'
import type { NotificationService } from './NotificationService'

/** What an application has one of. Built once; initialised by the root task. */
export interface Services {
  logging: Logging
  /** The driver's data. */
  db: AppDatabase
  geodb: GeoDatabase
  backend: Backend
  devices: DeviceManager
  notifications: NotificationService
  store: Store
  runSaga: Store['runSaga']
}
