/**
 * Finds the control that an arrow key leads to, by comparing the centers of controls on screen.
 */
const directions = new Map([
  ['ArrowUp', { x: 0, y: -1 }],
  ['ArrowDown', { x: 0, y: 1 }],
  ['ArrowLeft', { x: -1, y: 0 }],
  ['ArrowRight', { x: 1, y: 0 }],
])

/**
 * Moves the focus to the dialog's next control in the direction of an arrow key. Returns false if
 * there is none.
 */
export function moveFocus(dialog: HTMLElement, key: string) {
  const direction = directions.get(key)
  const focused = document.activeElement
  // In text fields, arrow keys move the cursor.
  if (!direction || !focused || focused.matches('input, textarea')) return false
  // From the dialog itself, the search starts at the window's top left corner.
  const start = focused === dialog ? { x: 0, y: 0 } : getCentre(focused)
  let nearest: HTMLElement | undefined
  let leastDistance = Number.POSITIVE_INFINITY
  for (const control of dialog.querySelectorAll<HTMLElement>('button, input, [tabindex="0"]')) {
    const { x, y } = getCentre(control)
    const ahead = (x - start.x) * direction.x + (y - start.y) * direction.y
    const aside = Math.abs((x - start.x) * direction.y) + Math.abs((y - start.y) * direction.x)
    // Being off to the side costs four times as much. For ArrowDown, a control 100 below scores
    // 100, but one 50 below and 50 aside scores 250.
    const distance = ahead + 4 * aside
    // The first condition also excludes the focused control itself, which is 0 ahead.
    if (ahead < 1 || distance >= leastDistance || control.matches('[aria-disabled=true]')) continue
    nearest = control
    leastDistance = distance
  }
  nearest?.focus()
  return nearest !== undefined
}

function getCentre(element: Element) {
  const { left, top, width, height } = element.getBoundingClientRect()
  return { x: left + width / 2, y: top + height / 2 }
}
