/*
 * Holds one player at a time. `load` replaces it and resolves with the length once the file is
 * ready, and `play` starts it from the beginning.
 */
import { type AudioPlayer, type AudioStatus, createAudioPlayer } from 'expo-audio'
import { playAloud } from './playAloud'
import type { Sound } from './types'

let player: AudioPlayer | undefined

export const sound = {
  async load(uri) {
    await playAloud()
    player?.remove()
    const next = createAudioPlayer(uri)
    player = next
    return new Promise((resolve, reject) => {
      const check = ({ isLoaded, duration, error }: AudioStatus) => {
        // Still loading, so keep waiting for the next status.
        if (!isLoaded && !error) return
        subscription.remove()
        if (error) reject(new Error(error))
        else resolve(duration)
      }
      // `check` uses `subscription`, so the direct call below must come after this.
      const subscription = next.addListener('playbackStatusUpdate', check)
      // A file this short may already be loaded.
      check(next.currentStatus)
    })
  },
  async play() {
    // A finished player stays at its end, so rewind it first.
    await player?.seekTo(0)
    player?.play()
  },
} satisfies Sound
