import type { Sound } from './types'

let player: HTMLAudioElement

export const sound = {
  load(uri) {
    const next = new Audio(uri)
    return new Promise((resolve, reject) => {
      next.oncanplaythrough = () => {
        player = next
        resolve(next.duration)
      }
      next.onerror = () => reject(new Error(next.error?.message))
    })
  },
  // The browser refuses this until the driver has touched the page.
  play() {
    player.currentTime = 0
    return player.play()
  },
} satisfies Sound
