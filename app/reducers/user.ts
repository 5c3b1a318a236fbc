import { SET_USER } from 'app/actions/profile/types'
import { assert } from 'app/core/assert'
import { on } from 'app/core/store'
import { BackendError } from 'app/models/BackendError'
import type { User } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

/** The current driver, who may still be logging in or have logged out. Check `isLoggedIn`. */
export const userReducer = createDriverReducer<User | null>(
  [on(SET_USER, (_, { user }) => user)],
  null,
)

/** Returns the token that the backend requires in every request for the driver. */
export function getAccessToken({ user }: { user: User | null }) {
  assert(user, 'there is no driver')
  // The phone may have lost the token.
  if (!user.accessToken) throw new BackendError(BackendError.InvalidClientCredentials)
  return user.accessToken
}
