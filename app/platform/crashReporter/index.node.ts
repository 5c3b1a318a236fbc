import type { CrashReporter } from './types'

/** Sends nothing: a crash in Node is a developer's. */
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
