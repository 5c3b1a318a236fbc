import { createSentryReporter } from './sentry'
import type { CrashReporter } from './types'

export const crashReporter = {
  ...createSentryReporter(
    async options => {
      const sentry = await import('@sentry/react-native')
      sentry.init({ ...options, enableNativeCrashHandling: true, enableAutoSessionTracking: false })
      return sentry
    },
    // The phone's native part keeps the event until it can be sent.
    () => true,
  ),
  crashNatively: async () => (await import('@sentry/react-native')).nativeCrash(),
} satisfies CrashReporter
