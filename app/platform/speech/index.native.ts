import { speak, stop } from 'expo-speech'
import type { Speech } from './types'

export const speech = {
  say(text) {
    void stop()
    speak(text, { language: 'en-US' })
  },
  stop: () => void stop(),
} satisfies Speech
