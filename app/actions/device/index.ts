import type { AsyncAction } from 'app/types'

export * from './types'

/** The place to turn events of the ELD modules into actions. */
export const initialize = (): AsyncAction => async () => {}
