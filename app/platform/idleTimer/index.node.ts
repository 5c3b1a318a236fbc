/*
 * Does nothing, as Node controls no screen.
 */
import type { IdleTimer } from './types'

export const idleTimer = { setDisabled: async () => {} } satisfies IdleTimer
