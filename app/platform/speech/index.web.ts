import type { Speech } from './types'

export const speech = {
  say(text) {
    const sentence = new SpeechSynthesisUtterance(text)
    sentence.lang = 'en-US'
    speechSynthesis.cancel()
    speechSynthesis.speak(sentence)
  },
  stop: () => speechSynthesis.cancel(),
} satisfies Speech
