import type { View } from 'react-native'
import { moveFocus } from './moveFocus'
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
      else if (moveFocus(element, event.key)) event.preventDefault()
    }
    element.addEventListener('keydown', handleKey)
    if (!element.contains(document.activeElement)) {
      const chosen = element.querySelector<HTMLElement>('[role=radio][aria-checked=true]')
      const target = chosen ?? element
      target.focus({ preventScroll: true })
    }
    return () => element.removeEventListener('keydown', handleKey)
  },
} satisfies Modality

const toElement = (view: View) => view as unknown as HTMLElement
