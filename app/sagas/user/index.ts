import type { User } from 'app/models/ModelRegistry'
import { deviceTask } from './device'
import { captureTask } from './eld'
import { watchCarrierFeatures } from './featureWatch'
import { fetchPhotos } from './fetchPhotos'
import { mappingTask } from './mapping'
import { messagingTask } from './messaging'
import { rotateDailyLogs } from './rotateDailyLogs'
import { autoSyncTask } from './sync/auto'
import { tripWorkflowTask } from './tripWorkflow'

type DriverTask = () => Generator<unknown, unknown>

/** Run from log-in to log-out, started in this order. An interrupt tells each to clean up and end. */
export const driverTasks: DriverTask[] = [
  deviceTask,
  rotateDailyLogs,
  captureTask,
  watchCarrierFeatures,
  mappingTask,
  tripWorkflowTask,
]

/** For drivers with a back-end account, started after the others. */
export const accountTasks: DriverTask[] = [autoSyncTask, fetchPhotos, messagingTask]

export const getDriverTasks = (user: User | null) =>
  user?.isELogging ? driverTasks : [...driverTasks, ...accountTasks]
