import { isAbsent } from 'app/core/isAbsent'
import type { FormSubmission, SubmittedResponse } from 'app/models/forms/ActiveForm'
import {
  Document,
  DocumentFileResponseValue,
  DocumentObjectResponseValue,
} from 'app/models/forms/Document'
import { FormResponse } from 'app/models/forms/FormResponse'
import { PickedPhoto } from 'app/models/forms/PickedPhoto'
import { SyncResources } from 'app/models/syncResources'
import { saveDocument } from 'app/services/localStorage/documents'
import type { AsyncAction } from 'app/types'
import { lazySync } from '../sync'
import { copyDocumentImageFromPath, deleteDocumentImage } from './images'
import { getRequiredFieldValues } from './requiredFieldValues'
import { DOCUMENT_ENDED } from './types'

/** Stores what the driver has filled in, with its photos, and has it uploaded. */
export const completeDocument =
  (schemeRemoteId: string, { responses }: Pick<FormSubmission, 'responses'>): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const now = Temporal.Now.instant()
    // The driver may leave the form before its photos are copied.
    const { activeDocument } = getState().documents
    const copies = await copyPhotos(responses)
    const state = getState()
    const scheme = activeDocument?.scheme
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
      await deletePhotos(copies.values())
      throw error
    }
    dispatch({ type: DOCUMENT_ENDED, documentSchemeId: schemeRemoteId, document })
    dispatch(lazySync([SyncResources.UPLOAD_DOCUMENTS]))
    await deletePhotos([...copies.keys()].map(({ path }) => path))
  }

/** Where the camera leaves photos the system may delete them. Gives the copies by the photos. */
async function copyPhotos(responses: FormSubmission['responses']) {
  const copies = new Map<PickedPhoto, string>()
  try {
    for (const { value } of Object.values(responses)) {
      if (!(value instanceof PickedPhoto)) continue
      copies.set(value, await copyDocumentImageFromPath(crypto.randomUUID(), value.path))
    }
    return copies
  } catch (cause) {
    await deletePhotos(copies.values())
    throw new Error(unstoredText, { cause })
  }
}

const unstoredText =
  'The photo cannot be stored. Please free some space on your phone, or take the photo again.'

async function deletePhotos(paths: Iterable<string>) {
  for (const path of paths) await deleteDocumentImage(path)
}

function toRecord(
  name: string,
  { type, value, defaultValue, timestamp, pristine }: SubmittedResponse,
  copies: ReadonlyMap<unknown, string>,
) {
  const convert = (answer: unknown) => {
    if (isAbsent(answer)) return null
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
