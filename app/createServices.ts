/*
 * Builds the app's services and hands them out as one object. Order matters, because several
 * constructors take services that were built before them: the truck watch needs the devices, and
 * chat needs the chosen backend. The store comes last, since it is created from the other
 * services.
 */
import { createMockBackend } from 'simulation/backend/createMockBackend'
import type { Logging } from './configureLogging'
import { Config } from './core/Config'
import { createHttpBackend } from './services/backend/createHttpBackend'
import { ChatService } from './services/chat/ChatService'
import { BleChannel } from './services/eld/channels/BleChannel'
import { SimChannel } from './services/eld/channels/SimChannel'
import { DeviceManager } from './services/eld/DeviceManager'
import { GeoDatabase } from './services/GeoDatabase'
import { AppDatabase } from './services/localStorage/AppDatabase'
import { MappingService } from './services/MappingService'
import { NotificationService } from './services/NotificationService'
import { createTruckWatch } from './services/navigation/createTruckWatch'
import { NavigationEngine } from './services/navigation/NavigationEngine'
import { createAppStore } from './store'
import type { Services } from './types'

/** Creates the services. The root task initializes them later. */
export function createServices(logging: Logging): Services {
  // Both factories are called with the same options, so nothing below depends on which one was
  // chosen.
  const createBackend = Config.USE_MOCK_BACKEND ? createMockBackend : createHttpBackend
  const geodb = new GeoDatabase('geo.db')
  const devices = createDevices()
  const watchTruck = createTruckWatch(devices)
  const backend = createBackend({ apiUrl: Config.API_URL })
  const services = {
    logging,
    db: new AppDatabase('appdata.db'),
    geodb,
    backend,
    chat: new ChatService(backend),
    devices,
    mapping: new MappingService(new NavigationEngine({ towns: geodb, watchTruck })),
    notifications: new NotificationService(),
  }
  // While the store is being created, `services` has no `store` or `runSaga` yet. `Object.assign`
  // then adds them to this same object, not to a copy.
  const store = createAppStore(services)
  return Object.assign(services, { store, runSaga: store.runSaga })
}

function createDevices() {
  const devices = new DeviceManager()
  devices.addChannel('ble', new BleChannel())
  // Without DEBUG, the manager gets just the BLE channel.
  if (Config.DEBUG) devices.addChannel('sim', new SimChannel())
  return devices
}
