import { UPDATE_MAPPING_LOCATION } from 'app/actions/eld/types'
import { eventChannelFromEmitter } from 'app/core/Emitter'
import { buffers, getServices, put, take } from 'app/core/tasks'
import { isSamePosition, nowhere, toPosition } from './positions'

/** Publishes the truck's position from the navigation. */
export function* watchMappingLocation() {
  const { mapping, getState } = yield* getServices()
  const positions = yield* eventChannelFromEmitter(
    mapping,
    'mapPositionUpdated',
    buffers.sliding(1),
  )
  while (true) {
    const { latitude, longitude } = yield* take(positions)
    const isLost = latitude === null || longitude === null
    const position = isLost ? nowhere : toPosition(latitude, longitude)
    if (!isSamePosition(position, getState().eld.mappingLocation))
      yield* put({ type: UPDATE_MAPPING_LOCATION, ...position })
  }
}
