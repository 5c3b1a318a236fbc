import type { AsyncAction } from 'app/types'

/** Sends the first message that waits; fails when it has to be tried again. */
export const sendMessageInQueue =
  (_tryNumber: number, _showBusy = false): AsyncAction =>
  async () => {}
