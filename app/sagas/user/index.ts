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

/**
 * Tasks that run from login to logout, started in this order. An interrupt makes each task clean up
 * and end.
 */
export const driverTasks: DriverTask[] = [
  deviceTask,
  rotateDailyLogs,
  captureTask,
  watchCarrierFeatures,
  mappingTask,
  tripWorkflowTask,
]

/** Tasks for drivers with a backend account, started after the others. */
export const accountTasks: DriverTask[] = [autoSyncTask, fetchPhotos, messagingTask]

export const getDriverTasks = (user: User | null) =>
  user?.isELogging ? driverTasks : [...driverTasks, ...accountTasks]
