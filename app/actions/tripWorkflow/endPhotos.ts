import type { TripWorkflowConfig, TripWorkflowEvent } from 'app/models/ModelRegistry'
import { listPhotos } from 'app/models/trips/eventPhotos'
import { files } from 'app/platform/files'
import { deletePhotos } from '../document/copyPhotos'
import { getAbsoluteDocumentImagePath, isDocumentImage } from '../document/images'
import { returnForm } from './returnForm'
import type { TripWorkflowUpdater } from './TripWorkflowUpdater'

/**
 * Deletes the photos of events that are no longer to be sent. The driver hears of those that the back-end
 * lacks. `arrived` are events as it has them.
 */
export async function endPhotos(
  events: readonly TripWorkflowEvent[],
  arrived: readonly TripWorkflowEvent[],
  updater: TripWorkflowUpdater,
) {
  for (const event of events) {
    const paths = listPhotos(event).flatMap(({ path }) => path ?? [])
    if (paths.length === 0) continue
    updater.addSuccessAction(() => deletePhotos(paths.filter(locatePhoto)))
    const there = arrived.find(({ hash }) => hash === event.hash)
    if (there && listPhotos(there).filter(({ id }) => id).length === paths.length) continue
    const title = describeTask(event, updater.workflow!.config)
    await returnForm(updater, event.createdBy!, title, paths[0])
  }
}

/** Null for what is no photo of a form. Earlier builds left them where the camera had put them. */
export function locatePhoto(path: string) {
  if (isDocumentImage(path)) return getAbsoluteDocumentImagePath(path)
  return path.startsWith(`${files.temporary}/`) && !path.includes('..') ? path : null
}

function describeTask({ taskId, waypointId }: TripWorkflowEvent, config: TripWorkflowConfig) {
  const task = config.findTask(taskId ?? '')
  const stop = config.findWaypoint(waypointId ?? '')
  return [task?.title, stop?.title].filter(Boolean).join('\n')
}
