import { USER_RESET } from 'app/actions/profile/types'
import { createReducer, type Handlers, on } from 'app/core/store'

/**
 * Creates the reducer of a slice that holds one driver's data. The next driver starts with an empty
 * slice.
 */
export const createDriverReducer = <S>(handlers: Handlers<S>, initialState: S) =>
  createReducer<S>([...handlers, on(USER_RESET, () => initialState)], initialState)
