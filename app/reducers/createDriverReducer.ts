import { USER_RESET } from 'app/actions/profile/types'
import { createReducer } from 'app/core/store'

/** The reducer of a slice that holds one driver's data: the next driver starts with an empty one. */
export const createDriverReducer = <S>(
  handlers: Parameters<typeof createReducer<S>>[0],
  initialState: S,
) => createReducer<S>({ ...handlers, [USER_RESET]: () => initialState }, initialState)
