import { thread } from 'app/core/tasks'
import { recallModules } from './recallModules'
import { storeRawData } from './storeRawData'
import { watchEnumeration } from './watchEnumeration'
import { watchModuleClock } from './watchModuleClock'
import { watchPtDevices } from './watchPtDevices'
import { watchRemoteFirmwareChecks } from './watchRemoteFirmwareChecks'

/** Connects to the driver's ELD module and stores its records. */
export function* deviceTask() {
  yield* thread(watchEnumeration)
  yield* thread(recallModules)
  yield* thread(watchModuleClock)
  yield* thread(watchPtDevices)
  yield* thread(storeRawData)
  yield* thread(watchRemoteFirmwareChecks)
}
