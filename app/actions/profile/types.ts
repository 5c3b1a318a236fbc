/*
 * Declares the profile's action types with the payload each carries; the user can be null in
 * USER_DID_LOGIN and USER_DID_LOGOUT, but not in SET_USER or USER_WILL_LOGOUT.
 */
import { actionType } from 'app/core/store'
import type { Carrier, User } from 'app/models/ModelRegistry'

export const SET_USER = actionType<{ user: User }>('profile/SET_USER')
export const SET_CARRIER = actionType<{ carrier: Carrier | null }>('profile/SET_CARRIER')
export const USER_DID_LOGIN = actionType<{ user: User | null }>('profile/USER_DID_LOGIN')
export const USER_WILL_LOGOUT = actionType<{ user: User }>('profile/USER_WILL_LOGOUT')
export const USER_DID_LOGOUT = actionType<{ user: User | null }>('profile/USER_DID_LOGOUT')
export const USER_RESET = actionType('profile/USER_RESET')
