import type { Clipboard } from './types'

/** What was copied, for tests. */
export const copied: string[] = []

export const clipboard: Clipboard = {
  async copy(text) {
    copied.push(text)
  },
}
