/*
 * Follows the mouse button across the whole page and holds callbacks back while it is down.
 */
import type { Pointer } from './types'

let isDown = false
const waiting: (() => void)[] = []

addEventListener(
  'mousedown',
  () => {
    isDown = true
  },
  true,
)
// By then, the browser knows what was clicked.
addEventListener(
  'mouseup',
  () => {
    isDown = false
    // `splice` empties the list first, so no callback runs again at the next release.
    for (const callback of waiting.splice(0)) callback()
  },
  true,
)

export const pointer = {
  whenReleased(callback) {
    if (isDown) waiting.push(callback)
    else callback()
  },
} satisfies Pointer
