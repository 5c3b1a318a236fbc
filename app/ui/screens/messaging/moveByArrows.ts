import { Platform } from 'react-native'

/**
 * Lets the arrow keys move through the messages of a conversation, up to the button for earlier
 * ones. This is for browsers, where the list starts at its end.
 */
export const moveByArrows = {
  onKeyDown(event: KeyEvent) {
    const list = event.currentTarget
    if (event.key === 'Home' || event.key === 'End') {
      // Browsers would scroll smoothly, and miss the target if heights change in the meantime.
      event.preventDefault()
      list.scrollTop = event.key === 'End' ? 0 : -list.scrollHeight
    }
    if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return
    const rows = [...list.querySelectorAll<HTMLElement>('[role=article], [role=button]')]
    const { top, bottom } = list.getBoundingClientRect()
    const seen = rows.filter(row => {
      const place = row.getBoundingClientRect()
      return place.top < bottom && place.bottom > top
    })
    const current = seen.find(row => row === document.activeElement)
    const step = event.key === 'ArrowUp' ? -1 : 1
    const next = current ? rows[rows.indexOf(current) + step] : seen.at(-1)
    if (!next) return
    event.preventDefault()
    next.focus()
  },
}

/** Moves the focus to the list if the focused message is removed, so that the keys keep working. */
export function passFocus(messages: unknown) {
  if (Platform.OS !== 'web' || !(messages as HTMLElement).contains(document.activeElement)) return
  const list = (messages as HTMLElement).closest<HTMLElement>('[role=region]')!
  queueMicrotask(() => list.focus({ preventScroll: true }))
}

interface KeyEvent {
  key: string
  currentTarget: HTMLElement
  preventDefault(): void
}
