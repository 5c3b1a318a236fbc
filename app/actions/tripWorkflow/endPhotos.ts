import type { TripWorkflowConfig, TripWorkflowEvent } from 'app/models/ModelRegistry'
import { type EventPhoto, listPhotos } from 'app/models/trips/eventPhotos'
import { files } from 'app/platform/files'
import type { AsyncAction } from 'app/types'
import { getAbsoluteDocumentImagePath, isDocumentImage } from '../document/images'
import { returnForm } from './returnForm'
import type { TripWorkflowUpdater } from './TripWorkflowUpdater'

/**
 * Deletes the photos of events that are no longer to be sent. Where the back-end has not got all of them, be
 * it that it has the event, the driver hears of it.
 */
export async function endPhotos(
  events: readonly TripWorkflowEvent[],
  arrived: readonly TripWorkflowEvent[],
  updater: TripWorkflowUpdater,
) {
  for (const event of events) {
    const photos = listPhotos(event)
    if (photos.length === 0) continue
    updater.addSuccessAction(deletePhotos(photos))
    const there = arrived.find(({ hash }) => hash === event.hash)
    if (there && listPhotos(there).filter(({ id }) => id).length === photos.length) continue
    const title = describeTask(event, updater.workflow!.config)
    await returnForm(updater, event.createdBy!, title, photos[0].path)
  }
}

/** Null for what is no photo of a form. Earlier builds left them where the camera had put them. */
export function locatePhoto(path: string) {
  if (isDocumentImage(path)) return getAbsoluteDocumentImagePath(path)
  return path.startsWith(`${files.temporary}/`) && !path.includes('..') ? path : null
}

const deletePhotos =
  (photos: readonly EventPhoto[]): AsyncAction =>
  async () => {
    for (const { path } of photos) {
      const file = path && locatePhoto(path)
      if (file) await files.delete(file)
    }
  }

function describeTask({ taskId, waypointId }: TripWorkflowEvent, config: TripWorkflowConfig) {
  const task = config.findTask(taskId ?? '')
  const stop = config.findWaypoint(waypointId ?? '')
  return [task?.title, stop?.title].filter(Boolean).join('\n')
}
