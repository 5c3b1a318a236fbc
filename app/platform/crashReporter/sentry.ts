import type * as Browser from '@sentry/browser'
import type { CrashReporter, CrashReporterOptions } from './types'

type Sentry = Pick<
  typeof Browser,
  'addBreadcrumb' | 'captureEvent' | 'captureException' | 'getClient' | 'setTag' | 'setUser'
>

/**
 * Creates the part that is the same for all of Sentry's packages. `start` loads a package, so that
 * nothing is loaded if reporting is off.
 */
export function createSentryReporter(
  start: (options: Browser.BrowserOptions) => Promise<Sentry>,
  wasSent: (response: { statusCode?: number }) => boolean,
): Omit<CrashReporter, 'crashNatively'> {
  let sentry: Sentry | undefined
  return {
    initialize: async options => {
      const started = await start(sentryOptions(options))
      const client = started.getClient()
      client?.on('beforeSendEvent', event => options.onSending(event as object))
      client?.on('afterSendEvent', (event, response) => {
        if (wasSent(response)) options.onSent(event as object)
      })
      sentry = started
    },
    captureException: error => sentry?.captureException(error),
    captureEvent: event => sentry?.captureEvent(event),
    addBreadcrumb: breadcrumb => sentry?.addBreadcrumb(breadcrumb),
    setTag: (name, value) => sentry?.setTag(name, value),
    setUser: id => sentry?.setUser(id === null ? null : { id }),
  }
}

const sentryOptions = ({ dsn, release, dist, tags, verbose, redact }: CrashReporterOptions) => ({
  dsn,
  release,
  dist,
  environment: tags.environment,
  debug: verbose,
  attachStacktrace: false,
  initialScope: { tags, user: {} },
  beforeBreadcrumb: redact,
  beforeSend: redact,
  // The log provides the breadcrumbs, and reports of each visit aren't needed.
  integrations: (all: { name: string }[]) =>
    all.filter(({ name }) => name !== 'Breadcrumbs' && name !== 'BrowserSession'),
})
