/*
 * Builds the store actions that carry a new driver or carrier, and gives the crash reporter the
 * driver's remote ID.
 */
import type { Carrier, User } from 'app/models/ModelRegistry'
import { crashReporter } from 'app/platform/crashReporter'
import { SET_CARRIER, SET_USER } from './types'

export function setUser(user: User) {
  crashReporter.setUser(user.remoteId)
  return { type: SET_USER, user }
}

export const setCarrier = (carrier: Carrier | null) => ({ type: SET_CARRIER, carrier })
