export { assignAcceptedEvents } from './assignAcceptedEvents'
export { getRequestedEvent, mergeAcceptedEventEdits } from './mergeAcceptedEventEdits'
export { losesDriving, previewAccepted } from './previewAccepted'
export type { Reviewed } from './reviewed'
