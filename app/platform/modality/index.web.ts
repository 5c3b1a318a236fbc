import type { View } from 'react-native'
import type { Modality } from './types'

const focusBefore = new WeakMap<HTMLElement, HTMLElement>()

export const modality = {
  animatesNatively: false,
  setInert(view, isInert) {
    const element = toElement(view)
    const focused = document.activeElement as HTMLElement | null
    if (isInert && focused && element.contains(focused)) focusBefore.set(element, focused)
    element.inert = isInert
    if (isInert) return
    focusBefore.get(element)?.focus({ preventScroll: true })
    focusBefore.delete(element)
  },
  enter(dialog, onEscape) {
    const element = toElement(dialog)
    const handleKey = (event: KeyboardEvent) => {
      if (event.key === 'Escape') onEscape()
    }
    element.addEventListener('keydown', handleKey)
    if (!element.contains(document.activeElement)) element.focus({ preventScroll: true })
    return () => element.removeEventListener('keydown', handleKey)
  },
  ignoreBack: () => () => {},
} satisfies Modality

const toElement = (view: View) => view as unknown as HTMLElement
