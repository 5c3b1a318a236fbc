import { getAvailableVoicesAsync, maxSpeechInputLength, speak, stop } from 'expo-speech'
import type { Speech } from './types'

export const speech = {
  maxLength: maxSpeechInputLength,
  getVoices: getAvailableVoicesAsync,
  say(text) {
    void stop()
    return new Promise((resolve, reject) => {
      speak(text, {
        language: 'en-US',
        pitch: 1,
        rate: 1,
        onDone: resolve,
        onStopped: resolve,
        onError: reject,
      })
    })
  },
  stop: () => void stop(),
} satisfies Speech
