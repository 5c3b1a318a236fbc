import { getAvailableVoicesAsync, maxSpeechInputLength, speak, stop } from 'expo-speech'
import { playAloud } from '../sound/playAloud'
import type { Speech } from './types'

// Loading the chat's notification sound does this, too, but guidance also speaks without a chat.
playAloud().catch(() => {})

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
