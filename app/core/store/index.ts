export { type Action, createReducer, type Reducer } from './createReducer'
export { createRoutine, type Routine, routineWatcherSaga, takeEveryRoutine } from './routines'
export { type StoreChange, watchStore } from './watchStore'
