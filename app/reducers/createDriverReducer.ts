import { USER_RESET } from 'app/actions/profile/types'
import { createReducer, type Handlers, on } from 'app/core/store'

/** The reducer of a slice that holds one driver's data: the next driver starts with an empty one. */
export const createDriverReducer = <S>(handlers: Handlers<S>, initialState: S) =>
  createReducer<S>([...handlers, on(USER_RESET, () => initialState)], initialState)
