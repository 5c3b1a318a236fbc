/*
 * Declares the action type that carries the driver's current email address.
 */
import { actionType } from 'app/core/store'

export const SET_CURRENT_EMAIL = actionType<{ email: string }>('SET_CURRENT_EMAIL')
