import { SET_USER } from 'app/actions/profileActionTypes'
import type { User } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

/** The driver, also during the log-in and after the log-out. */
export const userReducer = createDriverReducer<User | null>(
  { [SET_USER]: (_, { user }: { user: User }) => user },
  null,
)
