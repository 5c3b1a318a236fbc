/*
 * Submits a receipt with a photo and reads the photos of a document back. Because the photo file
 * holds the comment's text, a test can tell whether a document still has its own photo by
 * comparing two strings.
 */
import { completeDocument, getAbsoluteDocumentImagePath, startDocument } from 'app/actions/document'
import { assert } from 'app/core/assert'
import { createResponse } from 'app/models/forms/ActiveForm'
import { listPhotos } from 'app/models/forms/formPhotos'
import { PickedPhoto } from 'app/models/forms/PickedPhoto'
import type { Document } from 'app/models/ModelRegistry'
import { files } from 'app/platform/files'
import type { AsyncAction } from 'app/types'

/** Submits the demo carrier's fuel receipt. Its photo contains the same text as its comment. */
export const fileReceipt =
  (comment: string): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { documentSchemes } = getState().documents
    // The carrier's document schemes have to be in the store by now, or the assertion fails.
    const scheme = documentSchemes.find(({ icon }) => icon === 'fuel_receipt')
    assert(scheme, 'the carrier wants no fuel receipts')
    await dispatch(startDocument(scheme.remoteId!))
    // A random name keeps several receipts from overwriting each other's photo. The file holds
    // plain text despite its extension.
    const photo = `${files.temporary}/${crypto.randomUUID()}.jpg`
    await files.write(photo, comment)
    const responses = {
      gallons: createResponse('float', '112.4'),
      amount: createResponse('float', '412.77'),
      receipt: createResponse('file', new PickedPhoto(photo)),
      comment: createResponse('text', comment),
    }
    await dispatch(completeDocument(scheme.remoteId!, { responses }))
  }

/** Returns the contents of a document's photos. Fails if the phone lacks one. */
export const readPhotos = (document: Document) =>
  Promise.all(
    listPhotos(document).map(({ path }) => files.readText(getAbsoluteDocumentImagePath(path!))),
  )
