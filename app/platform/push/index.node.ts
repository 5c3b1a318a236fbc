/*
 * Without push messages, the token is null and the listeners are dropped without ever being
 * called.
 */
import type { Push } from './types'

export const push: Push = { getToken: async () => null, listen: () => {} }
