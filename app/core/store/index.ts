export {
  type ActionType,
  type ActionWith,
  actionType,
  type DispatchAction,
  isOfType,
} from './actionType'
export { type Action, createReducer, type Handlers, on, type Reducer } from './createReducer'
export { createRoutine, type Routine, routineWatcherSaga, takeEveryRoutine } from './routines'
export { type StoreChange, watchStore } from './watchStore'
