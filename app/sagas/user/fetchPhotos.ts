import { fetchDocumentImage, findDocumentImage, listDocumentImages } from 'app/actions/document'
import { END_SYNC } from 'app/actions/sync'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, getServices, putResolve, rethrowInterrupt, take } from 'app/core/tasks'
import { affectsAllRequests } from 'app/models/BackendError'
import { listPhotos } from 'app/models/forms/formPhotos'

const logger = getLogger('app.sagas.user.fetchPhotos')

/** Downloads the missing photos of documents one by one, while no sync is running. */
export function* fetchPhotos() {
  const { getState } = yield* getServices()
  const refused = new Set<string>()
  /** Photos to retry after the others, which may be small enough for a slow connection. */
  const postponed = new Set<string>()
  while (true) {
    while (getState().sync.isSyncing) yield* take(END_SYNC)
    const leftOut = new Set([...refused, ...postponed])
    const fileId = getState().app.isOnline ? yield* findMissingPhoto(leftOut) : null
    if (!fileId) {
      postponed.clear()
      yield* take(END_SYNC)
      continue
    }
    try {
      yield* putResolve(fetchDocumentImage(fileId))
    } catch (error) {
      rethrowInterrupt(error)
      logger.warn(`failed to download file=${fileId}, error=${describeError(error)}`)
      if (affectsAllRequests(error)) {
        postponed.add(fileId)
        yield* take(END_SYNC)
      } else refused.add(fileId)
    }
  }
}

/** Returns the file ID of the first missing photo. The newest documents come first. */
function* findMissingPhoto(leftOut: ReadonlySet<string>) {
  const { getState } = yield* getServices()
  const photos = getState().documents.documents.flatMap(listPhotos)
  if (photos.length === 0) return null
  const images = yield* call(listDocumentImages)
  const missing = photos.find(
    photo => photo.fileId && !leftOut.has(photo.fileId) && !findDocumentImage(images, photo),
  )
  return missing?.fileId ?? null
}
