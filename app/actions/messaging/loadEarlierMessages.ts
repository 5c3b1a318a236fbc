import type { AsyncAction } from 'app/types'

export const loadEarlierMessages =
  (_channelSid: string): AsyncAction =>
  async () => {}
