import type { Logging } from './configureLogging'
import { createUnreachableBackend } from './services/backend/unreachableBackend'
import { GeoDatabase } from './services/GeoDatabase'
import { AppDatabase } from './services/localStorage/AppDatabase'
import { NotificationService } from './services/NotificationService'
import type { Services } from './services/types'
import { createAppStore } from './store'

/** Only builds the services; the root task initialises them. */
export function createServices(logging: Logging): Services {
  const services = {
    logging,
    db: new AppDatabase('appdata.db'),
    geodb: new GeoDatabase('geo.db'),
    backend: createUnreachableBackend(),
    notifications: new NotificationService(),
  }
  const store = createAppStore(services)
  return Object.assign(services, { store, runSaga: store.runSaga })
}
