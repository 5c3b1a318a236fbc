import type { HttpClient } from '../HttpClient'
import { accountOperations } from './account'
import { carrierOperations } from './carrier'
import { changeRequestOperations } from './changeRequest'
import { dailyLogOperations } from './dailyLog'
import { deviceOperations } from './device'
import { documentOperations } from './document'
import { driverOperations } from './driver'
import { dvirOperations } from './dvir'
import { reportOperations } from './report'
import { tripWorkflowOperations } from './tripWorkflow'
import { vehicleOperations } from './vehicle'

/** All operations of the backend. Each one takes the client, then its own arguments. */
export const operations = {
  ...accountOperations,
  ...driverOperations,
  ...carrierOperations,
  ...deviceOperations,
  ...vehicleOperations,
  ...dailyLogOperations,
  ...changeRequestOperations,
  ...dvirOperations,
  ...tripWorkflowOperations,
  ...documentOperations,
  ...reportOperations,
}

type All = typeof operations

/** The operations as their callers see them, without the client. */
export type Operations = {
  [K in keyof All]: All[K] extends (client: HttpClient, ...args: infer A) => infer R
    ? (...args: A) => R
    : never
}
