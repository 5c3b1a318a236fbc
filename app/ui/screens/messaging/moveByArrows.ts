/** For a conversation in a browser: arrow keys lead from message to message. */
export const moveByArrows = {
  onKeyDown(event: KeyEvent) {
    if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return
    const list = event.currentTarget
    const messages = [...list.querySelectorAll<HTMLElement>('[role=article]')]
    const bottom = list.getBoundingClientRect().bottom
    const lastSeen = messages.findLastIndex(each => each.getBoundingClientRect().top < bottom)
    const current = messages.indexOf(document.activeElement as HTMLElement)
    const next = current < 0 ? lastSeen : current + (event.key === 'ArrowUp' ? -1 : 1)
    if (!messages[next]) return
    event.preventDefault()
    messages[next].focus()
  },
}

interface KeyEvent {
  key: string
  currentTarget: HTMLElement
  preventDefault(): void
}
