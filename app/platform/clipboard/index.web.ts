/*
 * Copies through the browser's clipboard, whose promise rejects if access is refused.
 */
import type { Clipboard } from './types'

export const clipboard = {
  copy: text => navigator.clipboard.writeText(text),
} satisfies Clipboard
