import type { Clipboard } from './types'

/** The copied texts, for tests. */
export const copied: string[] = []

export const clipboard: Clipboard = {
  async copy(text) {
    copied.push(text)
  },
}
