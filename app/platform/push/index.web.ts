import type { Push } from './types'

/** A browser takes push messages only from the services of its maker, which need an account. */
export const push: Push = { getToken: async () => null, listen: () => {} }
