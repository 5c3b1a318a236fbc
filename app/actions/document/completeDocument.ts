/*
 * Turns the answers of a form into a stored document. The photos are copied first, then the
 * document is saved with the names of the copies, then the form is closed and an upload is
 * requested. The original photos are deleted last, so a failure on the way leaves them in place
 * and the driver can try again.
 */
import type { FormSubmission, SubmittedResponse } from 'app/models/forms/ActiveForm'
import {
  Document,
  DocumentFileResponseValue,
  DocumentObjectResponseValue,
} from 'app/models/forms/Document'
import { FormResponse } from 'app/models/forms/FormResponse'
import { SyncResources } from 'app/models/syncResources'
import { saveDocument } from 'app/services/localStorage/documents'
import type { AsyncAction } from 'app/types'
import { lazySync } from '../sync'
import { copyPhotos, deleteOriginals, deletePhotos } from './copyPhotos'
import { getRequiredFieldValues } from './requiredFieldValues'
import { DOCUMENT_ENDED } from './types'

/** Stores the completed document with its photos, and marks it for upload. */
export const completeDocument =
  (schemeRemoteId: string, { responses }: Pick<FormSubmission, 'responses'>): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const now = Temporal.Now.instant()
    // The driver may leave the form before its photos are copied.
    const { activeDocument } = getState().documents
    const copies = await copyPhotos(responses)
    const state = getState()
    const scheme = activeDocument?.scheme
    // Later spreads win: values known now replace those from the start of the form, and a value
    // that is missing now keeps the earlier one. If the position was 41.5, -90.25 at the start and
    // is unknown now, 41.5, -90.25 is stored.
    let document = new Document({
      createdAt: now,
      updatedAt: now,
      userId: state.user?.id,
      schemeRemoteId,
      category: scheme?.category,
      title: scheme?.title,
      icon: scheme?.icon,
      description: scheme?.description,
      ...activeDocument?.initialRequiredFieldValues,
      ...(activeDocument && getRequiredFieldValues(state, activeDocument)),
      responses: Object.entries(responses).map(([name, response]) =>
        toRecord(name, response, copies),
      ),
    })
    try {
      document = await db.dispatch(saveDocument(document))
    } catch (error) {
      // No stored document refers to these copies, so they would stay in the library for nothing.
      await deletePhotos(copies.values())
      throw error
    }
    // By now, the driver may have opened another document of the same kind. Null keeps it open.
    const isOpen = getState().documents.activeDocument?.form === activeDocument?.form
    dispatch({ type: DOCUMENT_ENDED, documentSchemeId: isOpen ? schemeRemoteId : null, document })
    dispatch(lazySync([SyncResources.UPLOAD_DOCUMENTS]))
    await deleteOriginals(copies)
  }

function toRecord(
  name: string,
  { type, value, defaultValue, timestamp, pristine }: SubmittedResponse,
  copies: ReadonlyMap<unknown, string>,
) {
  // Applied to the value and the default value alike. A photo is looked up by its `PickedPhoto`
  // object, not by its path, so the answers must be the same objects that were given to
  // `copyPhotos`.
  const convert = (answer: unknown) => {
    if (answer == null) return null
    if (type === 'file') return new DocumentFileResponseValue({ path: copies.get(answer) })
    return type === 'object_ref' ? new DocumentObjectResponseValue(answer) : answer
  }
  return new FormResponse({
    type,
    name,
    value: convert(value),
    defaultValue: convert(defaultValue),
    timestamp,
    pristine,
  })
}
