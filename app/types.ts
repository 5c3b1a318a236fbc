import type { ActionWith } from 'app/core/store'
import type { rootReducer } from 'app/reducers'
import type { Backend } from 'app/services/backend/types'
import type { ChatService } from 'app/services/chat/ChatService'
import type { DeviceManager } from 'app/services/eld/DeviceManager'
import type { GeoDatabase } from 'app/services/GeoDatabase'
import type { AppDatabase } from 'app/services/localStorage/AppDatabase'
import type { MappingService } from 'app/services/MappingService'
import type { NotificationService } from 'app/services/NotificationService'
import type { Logging } from './configureLogging'
import type { Store } from './store'

/** The parts that the app has one of. Created once, and initialized by the root task. */
export interface Services {
  logging: Logging
  /** The driver's data. */
  db: AppDatabase
  geodb: GeoDatabase
  backend: Backend
  devices: DeviceManager
  mapping: MappingService
  chat: ChatService
  notifications: NotificationService
  store: Store
  runSaga: Store['runSaga']
}

export type State = ReturnType<typeof rootReducer>

/** What every function action receives, and what tasks get from `getServices`. */
export interface ActionContext extends Services {
  dispatch: Dispatch
  getState: () => State
}

/** An action that is a function. `dispatch` calls it and returns its result. */
export type FunctionAction<T> = (context: ActionContext) => T
export type AsyncAction<T = void> = FunctionAction<Promise<T>>

export interface Dispatch {
  <T>(action: FunctionAction<T>): T
  <Payload>(action: ActionWith<Payload>): ActionWith<Payload>
}

declare module 'app/core/tasks/types' {
  interface TaskContext {
    services: ActionContext
  }
}
