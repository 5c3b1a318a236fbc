/*
 * Defines the actions that set and clear a busy flag, matched by token.
 */
import { actionType } from 'app/core/store'

export const SET_BUSY_FLAG = actionType<{
  token: number
  reason: string
  cancelAction?: () => unknown
}>('SET_BUSY_FLAG')
export const CLEAR_BUSY_FLAG = actionType<{ token: number }>('CLEAR_BUSY_FLAG')
