import { shareWork } from 'app/core/async/shareWork'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { isLastingRefusal } from 'app/models/BackendError'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { getAccessToken } from 'app/reducers/user'
import type { AsyncAction } from 'app/types'
import { findFormPhoto } from './photoFiles'
import { notePhotoId } from './syncedWorkflow'

const logger = getLogger('app.actions.tripWorkflow')

const shareUpload = shareWork<string, boolean>()

/**
 * Sends a photo that an event of the trip names. Gives false when the back-end will never take it. It goes
 * on though nobody waits any more, and whoever asks for it then waits for the same upload.
 */
export const uploadEventPhoto =
  (workflow: TripWorkflow, path: string): AsyncAction<boolean> =>
  async ({ backend, db, dispatch, getState }) =>
    shareUpload(db, path, async () => {
      const file = await findFormPhoto(path)
      if (!file) {
        logger.error(`the photo=${path} of workflow=${workflow.id} is gone`)
        return false
      }
      let id: string
      try {
        id = await backend.uploadFileAtPath(getAccessToken(getState()), file)
      } catch (error) {
        if (!isLastingRefusal(error)) throw error
        logger.error(`the photo=${path} was refused, error=${describeError(error)}`)
        return false
      }
      await dispatch(notePhotoId(workflow, path, id))
      return true
    })
