import { HttpClient, type HttpClientOptions } from './HttpClient'
import { accountOperations } from './operations/account'
import { carrierOperations } from './operations/carrier'
import { dailyLogOperations } from './operations/dailyLog'
import { documentOperations } from './operations/document'
import { dvirOperations } from './operations/dvir'
import { reportOperations } from './operations/report'
import { tripWorkflowOperations } from './operations/tripWorkflow'
import { vehicleOperations } from './operations/vehicle'
import type { Backend } from './types'

/** The back-end behind an address. */
export function createHttpBackend(options: HttpClientOptions): HttpClient & Backend {
  const client = new HttpClient(options)
  return Object.assign(client, {
    ...accountOperations(client),
    ...carrierOperations(client),
    ...vehicleOperations(client),
    ...dailyLogOperations(client),
    ...dvirOperations(client),
    ...tripWorkflowOperations(client),
    ...documentOperations(client),
    ...reportOperations(client),
  })
}
