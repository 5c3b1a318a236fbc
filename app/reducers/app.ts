import { createReducer } from 'app/core/store'

export const app = createReducer({}, { isOnline: true })
