import type { TripWorkflowEvent } from './TripWorkflowEvent'

/** A photo among the answers to a trip's form, as the form's event keeps it. */
interface EventPhoto {
  /** Absent until the back-end has the photo. */
  readonly id?: string
  /** Where it lies on the phone; the back-end never hears of that. */
  readonly path?: string
}

interface Answer {
  type: string
  value?: EventPhoto | string | null
}

type Properties = TripWorkflowEvent['properties']

export const listPhotos = ({ properties }: TripWorkflowEvent) =>
  getAnswers(properties).flatMap(answer => readPhoto(answer) ?? [])

/** The paths of those that the back-end doesn't have. */
export const listUnsentPhotos = (event: TripWorkflowEvent) =>
  listPhotos(event).flatMap(({ id, path }) => (path && !id ? path : []))

export const withPhotoId = (event: TripWorkflowEvent, path: string, id: string) =>
  event.clone({
    properties: changePhotos(event.properties, photo =>
      photo.path === path ? { id, path } : photo,
    ),
  })

/** What the back-end gets. Without an id, a photo is no answer. */
export const withoutPaths = (properties: Properties) =>
  changePhotos(properties, ({ id }) => (id ? { id } : null))

function changePhotos(properties: Properties, change: (photo: EventPhoto) => EventPhoto | null) {
  const answers = getAnswers(properties)
  if (!answers.some(({ type }) => type === 'file')) return properties
  const responses = answers.map(answer => {
    const photo = readPhoto(answer)
    const value = photo && change(photo)
    return answer.type === 'file' ? { ...answer, value, default_value: null } : answer
  })
  return { ...properties, responses }
}

const getAnswers = (properties: Properties) =>
  Array.isArray(properties?.responses) ? (properties.responses as Answer[]) : []

function readPhoto({ type, value }: Answer): EventPhoto | null {
  if (type !== 'file' || !value) return null
  // Earlier builds kept the path alone.
  return typeof value === 'string' ? { path: value } : value
}
