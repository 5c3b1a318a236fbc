import type { AsyncAction } from 'app/types'

export * from './deviceActionTypes'

/** The place to turn events of the ELD modules into actions. */
export const initialize = (): AsyncAction => async () => {}
