import type { Speech } from './types'

// The browser forgets a sentence that nobody holds, and never tells that it was said.
let current: SpeechSynthesisUtterance

export const speech = {
  maxLength: 32_767,
  async getVoices() {
    // They are loaded when they are first asked for. A browser without any may not say so.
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
      // Such as "not-allowed": a page is mute until it is first touched.
      current.onerror = ({ error }) => reject(new Error(error))
      speechSynthesis.speak(current)
    })
  },
  stop: () => speechSynthesis.cancel(),
} satisfies Speech
