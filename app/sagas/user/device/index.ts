/*
 * Combines the tasks that look after the ELD module into a single one. Each runs in its own
 * thread, so a task that never returns doesn't keep the next one from starting.
 */
import { thread } from 'app/core/tasks'
import { reconnectModules } from './reconnectModules'
import { storeRawData } from './storeRawData'
import { watchEnumeration } from './watchEnumeration'
import { watchModuleClock } from './watchModuleClock'
import { watchPtDevices } from './watchPtDevices'
import { watchRemoteFirmwareChecks } from './watchRemoteFirmwareChecks'

/** Connects to the driver's ELD module and stores its records. */
export function* deviceTask() {
  yield* thread(watchEnumeration)
  yield* thread(reconnectModules)
  yield* thread(watchModuleClock)
  yield* thread(watchPtDevices)
  yield* thread(storeRawData)
  yield* thread(watchRemoteFirmwareChecks)
}
