import type { Connectivity } from './types'

export const connectivity = {
  isOnline: async () => navigator.onLine,
  listen(onChange) {
    const report = () => onChange(navigator.onLine)
    addEventListener('online', report)
    addEventListener('offline', report)
    return () => {
      removeEventListener('online', report)
      removeEventListener('offline', report)
    }
  },
} satisfies Connectivity
