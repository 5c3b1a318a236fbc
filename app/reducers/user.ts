import { SET_USER } from 'app/actions/profile/types'
import { assert } from 'app/core/assert'
import { on } from 'app/core/store'
import { BackendError } from 'app/models/BackendError'
import type { User } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

/** The driver, also during the log-in and after the log-out. */
export const userReducer = createDriverReducer<User | null>(
  [on(SET_USER, (_, { user }) => user)],
  null,
)

/** What the back-end wants to see before it does anything for the driver. */
export function getAccessToken({ user }: { user: User | null }) {
  assert(user, 'there is no driver')
  // The phone may have lost it.
  if (!user.accessToken) throw new BackendError(BackendError.InvalidClientCredentials)
  return user.accessToken
}
