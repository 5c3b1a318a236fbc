/*
 * Defines the store's actions for change requests: a deletion carries only the request's id, the
 * other two carry whole requests.
 */
import { actionType } from 'app/core/store'
import type { ChangeRequest } from 'app/models/ModelRegistry'

export const DELETE_CHANGE_REQUEST = actionType<{ requestId: number }>(
  'changeRequest/DELETE_CHANGE_REQUEST',
)
export const UPDATE_CHANGE_REQUEST = actionType<{ request: ChangeRequest }>(
  'changeRequest/UPDATE_CHANGE_REQUEST',
)
export const SET_CHANGE_REQUESTS = actionType<{ requests: readonly ChangeRequest[] }>(
  'changeRequest/SET_CHANGE_REQUESTS',
)
