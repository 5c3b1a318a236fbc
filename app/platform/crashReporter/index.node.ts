import type { CrashReporter } from './types'

/** Sends nothing, because only developers run the app in Node. */
export const crashReporter = {
  initialize: async () => {},
  captureException: () => {},
  captureEvent: () => {},
  addBreadcrumb: () => {},
  setTag: () => {},
  setUser: () => {},
  crashNatively: async () => {
    throw new Error('Node has no native code that could crash.')
  },
} satisfies CrashReporter
