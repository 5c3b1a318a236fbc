import { call, thread } from 'app/core/tasks'
import { recordFallbackOnDuty } from './fallbackOnDuty'
import { fuseLocation } from './fuseLocation'
import { watchMappingLocation } from './mappingLocation'
import { watchPhoneLocation } from './phoneLocation'
import { refreshHOS } from './refreshHOS'
import { watchConnection } from './watchConnection'

/** Records in the log what the ELD module and the vehicle do, without the driver's help. */
export function* captureTask() {
  yield* thread(function* capture() {
    yield* call(recordFallbackOnDuty)
    yield* call(watchConnection)
  })
  // On a full phone the first event has to wait, but not the hours that the driver sees.
  for (const task of [refreshHOS, watchPhoneLocation, watchMappingLocation, fuseLocation])
    yield* thread(task)
}
