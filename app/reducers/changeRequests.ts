import type { ChangeRequest } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

export interface ChangeRequestsState {
  /** By the log dates they affect; a date without requests has no entry. */
  byDate: Readonly<Record<string, readonly ChangeRequest[]>>
  all: readonly ChangeRequest[]
}

export const changeRequestsReducer = createDriverReducer<ChangeRequestsState>(
  {},
  { byDate: {}, all: [] },
)
