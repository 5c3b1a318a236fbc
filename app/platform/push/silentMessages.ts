import type { PushMessage } from './types'

/** Android hands over every message in the same way. */
export function listenToSilentMessages(_onMessage: (message: PushMessage) => void) {}
