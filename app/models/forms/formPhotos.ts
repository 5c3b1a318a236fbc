import { Model } from '../RecordBase'
import { toPlain } from '../toPlain'
import type { TripWorkflowEvent } from '../tripWorkflow/TripWorkflowEvent'
import { type Document, DocumentFileResponseValue as Photo } from './Document'
import type { FormResponse } from './FormResponse'

// The answers are records in a document, and plain data in the properties of a trip event.
type Answer = Pick<FormResponse, 'type' | 'value'>
type Properties = TripWorkflowEvent['properties']

/** Returns the photo that answers a field, or null if there is none. */
export function getPhoto({ type, value }: Answer) {
  if (type !== 'file' || !value) return null
  if (value instanceof Photo) return value
  // Earlier builds stored only the path in trip events.
  return Model.deserialize(typeof value === 'string' ? { path: value } : value, Photo)
}

/** Returns the photos in a document, or in the properties of a trip event. */
export const listPhotos = (form: Document | Properties) =>
  getAnswers(form).flatMap(answer => getPhoto(answer) ?? [])

/** Returns a document from the backend with the paths of the photos that the phone's copy has. */
export function keepPhotos(document: Document, copy: Document | null) {
  const responses = document.responses.map(response => {
    const photo = getPhoto(response)
    if (!photo) return response
    const match = copy?.responses.find(({ name }) => name === response.name)
    const own = match && getPhoto(match)
    // The phone's photo has no ID if the response to its upload was lost.
    const isSame = own && (own.fileId ?? photo.fileId) === photo.fileId
    return response.clone({ value: photo.clone({ path: isSame ? own.path : null }) })
  })
  return document.clone({ responses })
}

/** Returns the paths of the event's photos that the backend doesn't have. */
export const listUnsentPhotos = ({ properties }: TripWorkflowEvent) =>
  listPhotos(properties).flatMap(({ fileId, path }) => (path && !fileId ? path : []))

export const withPhotoId = (event: TripWorkflowEvent, path: string, fileId: string) =>
  event.clone({
    properties: changePhotos(event.properties, photo =>
      photo.path === path ? photo.clone({ fileId }) : photo,
    ),
  })

/**
 * Returns the properties of a trip event as the backend gets them. A photo without an ID becomes
 * null.
 */
export const withoutPaths = (properties: Properties) =>
  changePhotos(properties, ({ fileId }) => (fileId ? { id: fileId } : null))

function changePhotos(properties: Properties, change: (photo: Photo) => object | null) {
  const answers = getAnswers(properties)
  if (!answers.some(({ type }) => type === 'file')) return properties
  const responses = answers.map(answer => {
    const photo = getPhoto(answer)
    const value = toPlain(photo && change(photo))
    return answer.type === 'file' ? { ...answer, value, default_value: null } : answer
  })
  return { ...properties, responses }
}

const getAnswers = (form: Document | Properties): readonly Answer[] =>
  form && 'responses' in form && Array.isArray(form.responses) ? form.responses : []
