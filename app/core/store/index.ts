export { type Action, createReducer, type Reducer } from './createReducer'
export { isShallowEqual, type StoreChange, watchStore } from './watchStore'
