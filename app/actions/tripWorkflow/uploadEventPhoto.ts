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

/** A photo is given up if it's no longer on the phone, or if the backend will never accept it. */
type UploadOutcome = 'sent' | 'givenUp'

const shareUpload = shareWork<string, UploadOutcome>()

/**
 * Uploads a photo that an event of the trip names. The upload continues even if its caller stops
 * waiting, and the next caller joins it.
 */
export const uploadEventPhoto =
  (workflow: TripWorkflow, path: string): AsyncAction<UploadOutcome> =>
  async ({ backend, db, dispatch, getState }) =>
    shareUpload(db, path, async () => {
      const file = await findFormPhoto(path)
      if (!file) {
        logger.error(`the photo=${path} of workflow=${workflow.id} is gone`)
        return 'givenUp'
      }
      let id: string
      try {
        id = await backend.uploadFileAtPath(getAccessToken(getState()), file)
      } catch (error) {
        if (!isLastingRefusal(error)) throw error
        logger.error(`the photo=${path} was refused, error=${describeError(error)}`)
        return 'givenUp'
      }
      await dispatch(notePhotoId(workflow, path, id))
      return 'sent'
    })
