export type { AssignmentEffects } from './answerAssignment'
export { closeChangeRequest, rejectAutomatically } from './closing'
export * from './create'
export type { HeaderFieldAnswer } from './headerFields'
export { type Decision, processChangeRequest, processChangeRequests } from './process'
export {
  addLocalUnidentifiedEvents,
  maybeCreateUnidentifiedChangeRequest,
} from './unidentifiedDriving'
