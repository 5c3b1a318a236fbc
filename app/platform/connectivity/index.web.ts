import type { Connectivity } from './types'

export const connectivity = {
  // A page that has just loaded has a network or comes from this computer. Offline computers can
  // still reach a backend that runs on them.
  isOnline: async () => true,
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
