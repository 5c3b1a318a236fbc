import { setLastSentryEvent } from 'app/actions/debug'
import { Config } from 'app/core/Config'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { redact } from 'app/core/redact'
import { SystemInfo } from 'app/core/SystemInfo'
import { crashReporter } from 'app/platform/crashReporter'
import type { Dispatch } from 'app/types'

const logger = getLogger('sentry')

export async function setupCrashReporting(dispatch: Dispatch) {
  if (!Config.SENTRY_DSN) {
    logger.info('crash reporting is disabled')
    return
  }
  const { appBundleId, appVersion, appBuildNumber, userAgent, hardwareId, uniqueId } = SystemInfo
  try {
    await crashReporter.initialize({
      dsn: Config.SENTRY_DSN,
      // Off in release builds, because its output about a failed report would become the next
      // report.
      verbose: logger.isEnabledFor('TRACE'),
      release: `${appBundleId}-${appVersion}`,
      dist: String(appBuildNumber),
      tags: {
        environment: Config.SENTRY_ENV,
        'app.bundle_id': appBundleId,
        'app.build_number': String(appBuildNumber),
        'app.user_agent': userAgent,
        'device.hardware_id': hardwareId,
        'device.unique_id': uniqueId,
      },
      redact,
      onSending: event => logger.trace(`sending new sentry event=${event.event_id}`),
      onSent: event => {
        logger.warn(`sent new sentry event=${event.event_id}`)
        dispatch(setLastSentryEvent(event))
      },
    })
  } catch (error) {
    // A browser that is offline can't load the reporter. Continue, because the driver needs the
    // log.
    logger.warn(`crash reporting failed to start, error=${describeError(error)}`)
  }
}
