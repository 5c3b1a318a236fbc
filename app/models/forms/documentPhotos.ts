import { type Document, DocumentFileResponseValue } from './Document'
import type { FormResponse } from './FormResponse'

/** The photo that answers a field, if it takes one and has it. */
export const getPhoto = ({ type, value }: FormResponse) =>
  type === 'file' ? (value as DocumentFileResponseValue | null) : null

export const listPhotos = ({ responses }: Document) =>
  responses.flatMap(response => getPhoto(response) ?? [])

/**
 * A document from the back-end with the photos of the phone's copy. Where they lie is for the phone
 * alone to say.
 */
export const keepPhotos = (document: Document, copy: Document | null) =>
  changePhotos(document, copy, ({ fileId }, own) => {
    // Nothing was heard of the upload of a photo without an id.
    const isSame = own && (own.fileId ?? fileId) === fileId
    return { fileId, path: isSame ? own.path : null }
  })

/** A document that was sent, with the ids that the back-end has given its photos. */
export const takeFileIds = (document: Document, sent: Document) =>
  changePhotos(document, sent, ({ path }, theirs) => ({ fileId: theirs?.fileId, path }))

function changePhotos(
  document: Document,
  other: Document | null,
  change: (
    photo: DocumentFileResponseValue,
    other: DocumentFileResponseValue | null | undefined,
  ) => ConstructorParameters<typeof DocumentFileResponseValue>[0],
) {
  const responses = document.responses.map(response => {
    const photo = getPhoto(response)
    if (!photo) return response
    const match = other?.responses.find(({ name }) => name === response.name)
    const value = new DocumentFileResponseValue(change(photo, match && getPhoto(match)))
    return response.clone({ value })
  })
  return document.clone({ responses })
}
