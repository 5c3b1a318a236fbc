import { listPhotos } from 'app/models/forms/formPhotos'
import type { TripWorkflowConfig, TripWorkflowEvent } from 'app/models/ModelRegistry'
import { deleteFormPhoto } from './photoFiles'
import { returnPhoto } from './returnForm'
import type { TripWorkflowUpdater } from './TripWorkflowUpdater'

/**
 * Deletes the photos of events that no longer need to be sent. Photos that the backend doesn't have
 * are returned to the driver. `arrived` are events as the backend has them.
 */
export async function endPhotos(
  events: readonly TripWorkflowEvent[],
  arrived: readonly TripWorkflowEvent[],
  updater: TripWorkflowUpdater,
) {
  for (const event of events) {
    const there = arrived.find(({ hash }) => hash === event.hash)
    const ids = new Set(there && listPhotos(there.properties).map(({ fileId }) => fileId))
    for (const { fileId, path } of listPhotos(event.properties)) {
      if (!path) continue
      if (fileId && ids.has(fileId)) updater.addSuccessAction(() => deleteFormPhoto(path))
      else {
        const title = describeTask(event, updater.workflow!.config)
        await returnPhoto(updater, event.createdBy!, title, path)
      }
    }
  }
}

function describeTask({ taskId, waypointId }: TripWorkflowEvent, config: TripWorkflowConfig) {
  const task = config.findTask(taskId ?? '')
  const stop = config.findWaypoint(waypointId ?? '')
  return [task?.title, stop?.title].filter(Boolean).join('\n')
}
