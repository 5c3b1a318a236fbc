import type { AsyncAction } from 'app/types'

/** The place to turn events of the chat service into actions; there is no such service yet. */
export const initialize = (): AsyncAction => async () => {}

export const login = (): AsyncAction => async () => {}

export const logout = (): AsyncAction => async () => {}
