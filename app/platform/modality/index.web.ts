/*
 * Makes dialogs modal in the browser. `setInert` blocks a view and later restores its focus, while
 * `enter` focuses a dialog and handles its keys until the returned function is called.
 */
import type { View } from 'react-native'
import { moveFocus } from './moveFocus'
import type { Modality } from './types'

const focusBefore = new WeakMap<HTMLElement, HTMLElement>()
/** The last dialog is on top and gets the keys, wherever the focus is. */
const dialogs: HTMLElement[] = []

export const modality = {
  animatesNatively: false,
  setInert(view, isInert) {
    const element = toElement(view)
    const focused = document.activeElement as HTMLElement | null
    // This has to happen before `inert` is set, because the browser then takes the focus away.
    if (isInert && focused && element.contains(focused)) focusBefore.set(element, focused)
    element.inert = isInert
    const last = focusBefore.get(element)
    if (isInert || !last) return
    focusBefore.delete(element)
    last.focus({ preventScroll: true })
    if (document.activeElement === last) return
    // That element is gone or covered, so continue at the top of the visible screen.
    const screens = element.querySelectorAll('main')
    screens[screens.length - 1]?.focus({ preventScroll: true })
  },
  enter(dialog, onEscape) {
    const element = toElement(dialog)
    const handleKey = (event: KeyboardEvent) => {
      // Each open dialog has its own listener. Without this check, one Escape would reach all of
      // them.
      if (dialogs.at(-1) !== element) return
      if (event.key === 'Escape') onEscape()
      else if (moveFocus(element, event.key)) event.preventDefault()
    }
    dialogs.push(element)
    document.addEventListener('keydown', handleKey)
    // A control in the dialog that already has the focus keeps it. Otherwise, the checked radio
    // button comes first.
    if (!element.contains(document.activeElement)) {
      const chosen = element.querySelector<HTMLElement>('[role=radio][aria-checked=true]')
      const target = chosen ?? element
      target.focus({ preventScroll: true })
    }
    return () => {
      // Finds the dialog by identity, so dialogs can close in any order.
      dialogs.splice(dialogs.indexOf(element), 1)
      document.removeEventListener('keydown', handleKey)
    }
  },
} satisfies Modality

const toElement = (view: View) => view as unknown as HTMLElement
