import { thread } from 'app/core/tasks'
import { endReopenedDrive } from './endReopenedDrive'
import { fuseLocation } from './fuseLocation'
import { watchMappingLocation } from './mappingLocation'
import { watchPhoneLocation } from './phoneLocation'
import { refreshHOS } from './refreshHOS'
import { watchConnection } from './watchConnection'

/** Records what the ELD module and the truck do, without the driver's help. */
export function* captureTask() {
  yield* thread(watchConnection)
  yield* thread(endReopenedDrive)
  yield* thread(refreshHOS)
  yield* thread(watchPhoneLocation)
  yield* thread(watchMappingLocation)
  yield* thread(fuseLocation)
}
