import { shareWork } from 'app/core/async/shareWork'
import { getAccessToken } from 'app/reducers/user'
import type { AsyncAction } from 'app/types'
import { findDocumentImageFileById, moveDocumentImageFromPath } from './images'

const shareDownload = shareWork<string, string>()

/**
 * Returns the file name of a photo in the backend. Downloads the photo if the phone doesn't have
 * it.
 */
export const fetchDocumentImage =
  (fileId: string): AsyncAction<string> =>
  async ({ backend, db, getState }) =>
    shareDownload(db, fileId, async () => {
      const known = await findDocumentImageFileById(fileId)
      if (known) return known
      const { path } = await backend.getDocumentImage(getAccessToken(getState()), fileId)
      return moveDocumentImageFromPath(fileId, path)
    })
