import { type AudioPlayer, createAudioPlayer, setAudioModeAsync } from 'expo-audio'
import type { Sound } from './types'

let player: AudioPlayer | undefined

export const sound = {
  async load(uri) {
    await setAudioModeAsync({
      playsInSilentMode: true,
      interruptionMode: 'mixWithOthers',
      allowsRecording: false,
      shouldPlayInBackground: true,
      shouldRouteThroughEarpiece: false,
    })
    player?.remove()
    const next = createAudioPlayer(uri)
    player = next
    return new Promise((resolve, reject) => {
      const subscription = next.addListener('playbackStatusUpdate', status => {
        const { isLoaded, duration, error } = status
        if (!isLoaded && !error) return
        subscription.remove()
        if (error) reject(new Error(error))
        else resolve(duration)
      })
    })
  },
  async play() {
    await player?.seekTo(0)
    player?.play()
  },
} satisfies Sound
