/*
 * Turns a stored document back into an open form in two stages. The form is shown at once with the
 * images on the phone, and then a separate download for each missing photo updates its field. The
 * active document's set of awaited photos links the stages: a field leaves it when its download
 * ends, even if that has failed.
 */
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { openForm } from 'app/models/forms/ActiveForm'
import { getPhoto } from 'app/models/forms/formPhotos'
import { type Document, type DocumentScheme, TripWorkflowForm } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { fetchDocumentImage } from './fetchDocumentImage'
import { findDocumentImage, listDocumentImages } from './images'
import { DOCUMENT_STARTED } from './types'

const logger = getLogger('app.actions.document')

/**
 * Opens a stored document for review. Photos that the phone doesn't have are downloaded afterward.
 */
export const setupDocumentForReview =
  (document: Document, scheme: DocumentScheme): AsyncAction =>
  async ({ dispatch }) => {
    const images = await listDocumentImages()
    const missing = new Map<string, string>()
    const answers = document.responses.map(response => {
      const { name, type, value } = response
      if (type !== 'file') return [name, value ?? null]
      const photo = getPhoto(response)
      const image = photo && findDocumentImage(images, photo)
      // A photo without a file ID can't be downloaded, so it isn't awaited.
      if (photo?.fileId && !image) missing.set(name, photo.fileId)
      return [name, image ?? photo?.path ?? null]
    })
    const form = TripWorkflowForm.fromConfig(scheme.properties)
    const activeForm = openForm(form, Object.fromEntries(answers), {
      scheme,
      awaitedPhotos: new Set(missing.keys()),
    })
    dispatch({ type: DOCUMENT_STARTED, documentSchemeId: scheme.remoteId, document: activeForm })
    // These find the form in the state, so they must come after the dispatch above. They aren't
    // awaited, so a slow download doesn't hold up the review.
    for (const [field, fileId] of missing) void dispatch(showPhoto(form, field, fileId))
  }

/** Downloads a photo and shows it in the form, if the form is still open by then. */
const showPhoto =
  (form: TripWorkflowForm, field: string, fileId: string): AsyncAction =>
  async ({ dispatch, getState }) => {
    const image = await dispatch(fetchDocumentImage(fileId)).catch(error => {
      logger.warn(`cannot show the file=${fileId} of a document, error=${describeError(error)}`)
      return null
    })
    // Read only after the download, because other photos may have changed the document in the
    // meantime, and an older copy would undo their values.
    const { activeDocument, activeDocumentSchemeId: documentSchemeId } = getState().documents
    if (activeDocument?.form !== form) return
    const document = {
      ...activeDocument,
      initialValues: { ...activeDocument.initialValues, [field]: image },
      awaitedPhotos: new Set([...activeDocument.awaitedPhotos!].filter(name => name !== field)),
    }
    dispatch({ type: DOCUMENT_STARTED, documentSchemeId, document })
  }
