/*
 * Connects the shared reporter to Sentry's browser package, which is loaded only on
 * initialization. An event counts as sent only if the response has status 200.
 */
import { createSentryReporter } from './sentry'
import type { CrashReporter } from './types'

export const crashReporter = {
  ...createSentryReporter(
    async options => {
      const sentry = await import('@sentry/browser')
      sentry.init(options)
      return sentry
    },
    ({ statusCode }) => statusCode === 200,
  ),
  crashNatively: async () => {
    throw new Error('A browser has no native code that could crash.')
  },
} satisfies CrashReporter
