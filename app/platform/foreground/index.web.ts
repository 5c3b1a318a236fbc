/*
 * Derives the state from the page's visibility, so a visible page without the keyboard focus is
 * still "active".
 */
import type { Foreground } from './types'

const getState = () => (document.visibilityState === 'visible' ? 'active' : 'background')

export const foreground = {
  getState,
  listen(onChange) {
    const report = () => onChange(getState())
    document.addEventListener('visibilitychange', report)
    return () => document.removeEventListener('visibilitychange', report)
  },
} satisfies Foreground
