import type { Sound } from './types'

/** The played sounds, for tests. */
export const played: string[] = []

let loaded: string

export const sound: Sound = {
  async load(uri) {
    loaded = uri
    return 1
  },
  async play() {
    played.push(loaded)
  },
}
