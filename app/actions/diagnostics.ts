import { createDeferred } from 'app/core/async/Deferred'
import { getLogger } from 'app/core/logging'
import { collectLogRecords } from 'app/core/logging/readRecords'
import { redact } from 'app/core/redact'
import { BackendError } from 'app/models/BackendError'
import type { ClientDiagnostics } from 'app/services/backend/operations/report'
import type { AppInstall, Backend } from 'app/services/backend/types'
import type { AsyncAction } from 'app/types'
import { withBusyFlag } from './busy'

const logger = getLogger('app.actions.debug')

/**
 * Sends the latest part of the log to the backend. Returns the ID of the report, or null if the
 * driver doesn't want to wait for it.
 */
export const sendDiagnostics = (): AsyncAction<string | null> => {
  const cancelled = createDeferred<null>()
  return withBusyFlag(
    'SENDING DIAGNOSTICS',
    ({ dispatch }) => Promise.race([dispatch(collectAndSend()), cancelled.promise]),
    () => cancelled.resolve(null),
  )
}

const collectAndSend =
  (): AsyncAction<string> =>
  async ({ backend, logging, getState }) => {
    logger.debug('parsing app logs')
    const now = Temporal.Now.instant()
    const { texts, length, earliestTime } = await collectLogRecords(logging.handlers.file, {
      minTime: now.subtract({ hours: 6 }).epochMilliseconds,
      minRecords: 100,
      maxLength: 1_048_576,
    })

    logger.debug('submitting client diagnostics')
    const { app, debug, user } = getState()
    const report = {
      createdTime: now,
      lastSentryEvent: redact(debug.lastSentryEvent),
      // An earlier release may have logged texts that are masked now.
      logs: texts.map(redact),
    }
    const id = await submitClientDiagnostics(backend, app.appInstall, user?.accessToken, report)
    const minTime = new Date(Math.min(earliestTime, Date.now())).toISOString()
    logger.info(`submitted client diagnostic id=${id}, matchedBytes=${length}, minTime=${minTime}`)
    return id
  }

/** Sends the report with the first credentials that the backend accepts. */
async function submitClientDiagnostics(
  backend: Backend,
  appInstall: AppInstall | null,
  userToken: string | null | undefined,
  report: ClientDiagnostics,
) {
  try {
    if (userToken) return await backend.saveClientDiagnosticsForUser(userToken, report)
  } catch (error) {
    throwUnlessRefused(error)
  }
  try {
    if (appInstall) return await backend.saveClientDiagnosticsForAppInstall(appInstall, report)
  } catch (error) {
    throwUnlessRefused(error)
  }
  return backend.saveClientDiagnosticsWithoutCredentials(report)
}

function throwUnlessRefused(error: unknown) {
  if (!BackendError.matchesCode(error, BackendError.InvalidClientCredentials)) throw error
}
