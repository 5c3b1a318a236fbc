import type { Speech } from './types'

// Keep a reference. Otherwise, the browser discards the sentence, and never reports that it has
// ended.
let current: SpeechSynthesisUtterance

export const speech = {
  maxLength: 32_767,
  async getVoices() {
    // The first call starts loading the voices. A browser without any may not report that.
    if (speechSynthesis.getVoices().length === 0) {
      await new Promise(resolve => {
        speechSynthesis.addEventListener('voiceschanged', resolve, { once: true })
        setTimeout(resolve, 2000)
      })
    }
    const voices = speechSynthesis.getVoices().map(({ name, lang }) => ({ name, language: lang }))
    if (voices.length === 0) throw new Error('the browser has no voices')
    return voices
  },
  say(text) {
    current = new SpeechSynthesisUtterance(text)
    current.lang = 'en-US'
    speechSynthesis.cancel()
    return new Promise((resolve, reject) => {
      current.onend = () => resolve()
      // For example "not-allowed", because a page can't speak until the driver has touched it.
      current.onerror = ({ error }) => reject(new Error(error))
      speechSynthesis.speak(current)
    })
  },
  stop: () => speechSynthesis.cancel(),
} satisfies Speech
