import type { AsyncAction } from 'app/types'

/** The place to turn events of the chat service into actions. */
export const initialize = (): AsyncAction => async () => {}
