import type { ForegroundService } from './types'

export const foregroundService: ForegroundService = {
  createChannel: async () => {},
  start: async () => {},
  stop: async () => {},
}
