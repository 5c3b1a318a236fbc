import { Platform } from 'react-native'

/**
 * For a conversation in a browser, whose list begins at its end: arrow keys lead through its messages, up
 * to the button for more.
 */
export const moveByArrows = {
  onKeyDown(event: KeyEvent) {
    const list = event.currentTarget
    if (event.key === 'Home' || event.key === 'End') {
      // By itself a browser glides there, and misses it when heights change on the way.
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

/** When messages with the focus leave the list, it takes over, so that its keys go on working. */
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
