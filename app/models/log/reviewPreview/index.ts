export { assignAcceptedEvents } from './assignAcceptedEvents'
export { getRequestedEvent, mergeAcceptedEventEdits } from './mergeAcceptedEventEdits'
export type { Reviewed } from './reviewed'
