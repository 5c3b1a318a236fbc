export { type Decision, processChangeRequest, processChangeRequests } from './answerRequests'
export { closeChangeRequest, rejectAutomatically } from './closeRequest'
export type { HeaderFieldAnswer } from './headerFields'
export { proposeFoundElsewhere } from './proposals'
export * from './receiveRequests'
export {
  addLocalUnidentifiedEvents,
  maybeCreateUnidentifiedChangeRequest,
  openUnidentifiedDriving,
} from './unidentifiedDriving'
