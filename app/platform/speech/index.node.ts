/*
 * Records texts instead of speaking them, and resolves at once, so tests don't wait for speech.
 */
import type { Speech } from './types'

/** The spoken texts, for tests. */
export const spoken: string[] = []

export const speech: Speech = {
  maxLength: 4000,
  getVoices: async () => [{ name: 'Node', language: 'en-US' }],
  async say(text) {
    spoken.push(text)
  },
  stop() {},
}
