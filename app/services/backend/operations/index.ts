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

/** All that the back-end can be asked to do, each a function of the client and its arguments. */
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

/** As their callers see them, without the client. */
export type Operations = {
  [K in keyof All]: All[K] extends (client: HttpClient, ...args: infer A) => infer R
    ? (...args: A) => R
    : never
}
