import { createReducer } from 'app/core/store'
import type { User } from 'app/models/ModelRegistry'

/** The driver, also during the log-in and after the log-out. */
export const userReducer = createReducer<User | null>({}, null)
