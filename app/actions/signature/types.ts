/*
 * Declares the actions for the signature and the name, whose values may be null.
 */
import { actionType } from 'app/core/store'

export const SET_SIGNATURE = actionType<{ signature: string | null }>('SET_SIGNATURE')
export const SET_NAME = actionType<{ firstName: string | null; lastName: string | null }>(
  'SET_NAME',
)
