/** For a conversation in a browser: arrow keys lead through its messages, up to the button for more. */
export const moveByArrows = {
  onKeyDown(event: KeyEvent) {
    if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return
    const list = event.currentTarget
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

interface KeyEvent {
  key: string
  currentTarget: HTMLElement
  preventDefault(): void
}
