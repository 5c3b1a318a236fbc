import type { CrashReporter } from './types'

/** Sends nothing: a crash in Node is a developer's. */
export const crashReporter = {
  initialize: async () => {},
  captureException: () => {},
  captureEvent: () => {},
  addBreadcrumb: () => {},
  setTag: () => {},
  setUser: () => {},
} satisfies CrashReporter
