/*
 * Creates the action that hands a changed request to the store.
 */
import type { ChangeRequest } from 'app/models/ModelRegistry'

export const UPDATE_CHANGE_REQUEST = 'changeRequest/UPDATE_CHANGE_REQUEST'

export const updateChangeRequestInStore = (request: ChangeRequest) => ({
  type: UPDATE_CHANGE_REQUEST,
  request,
})
