/*
 * Runs `sendDiagnostics` in a started application whose backend calls are replaced by mocks. One
 * test leaves the request hanging and ends it through the busy state's cancellation. The other has
 * the credentials refused, then checks which report arrives and that its secrets are masked.
 */
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import { User } from 'app/models/ModelRegistry'
import { files } from 'app/platform/files'
import type { ClientDiagnostics } from 'app/services/backend/operations/report'
import { createBackend, startApplication } from 'simulation/testing/application'
import { expect, test, vi } from 'vitest'
import { setAppInstall } from './app'
import { setLastSentryEvent } from './debug'
import { sendDiagnostics } from './diagnostics'
import { SET_USER } from './profile'

test('a driver can cancel the wait for a diagnostic report', async () => {
  // This promise never settles, so only the cancellation can end the wait.
  const save = vi.fn(() => new Promise<string>(() => {}))
  const backend = createBackend({ saveClientDiagnosticsWithoutCredentials: save })
  const { services, hasStarted, getState } = startApplication({ backend })
  await hasStarted()
  const report = services.dispatch(sendDiagnostics())
  // The logs are collected before the request goes out. Waiting for the call makes the
  // cancellation hit the request itself, not the collecting.
  await expect.poll(() => save.mock.calls.length).toBe(1)
  services.dispatch(getState().busy.cancellation!.action)
  expect(await report).toBeNull()
  expect(getState().busy.isBusy).toBe(false)
})

test('a diagnostic report is sent with the first accepted credentials, and without secrets', async () => {
  // This is the one error code after which the next credentials are tried. Any other code would
  // end the attempt.
  const refuse = vi.fn(async () => {
    throw new BackendError(BackendError.InvalidClientCredentials)
  })
  const save = vi.fn(async (_report: ClientDiagnostics) => 'D-1')
  const backend = createBackend({
    saveClientDiagnosticsForUser: refuse,
    saveClientDiagnosticsForAppInstall: refuse,
    saveClientDiagnosticsWithoutCredentials: save,
  })
  const { services, hasStarted, getState } = startApplication({ backend })
  const { dispatch, logging } = services
  await hasStarted()

  // A line from a release that didn't mask secrets yet.
  const old = `${new Date(Date.now() - 60_000).toISOString()} DEBUG http {"accessToken":"sesame"}\n`
  // Appending to the file directly bypasses the logger, so this line can only be masked while the
  // report is built. Being one minute old, it lies within the six hours that a report covers.
  await files.append(logging.handlers.file.path, old)
  getLogger('app.test').warn('signatureData=sesame, password: sesame')
  const event = { message: 'token=sesame', extra: { installSecret: 'sesame', count: 3 } }
  dispatch(setLastSentryEvent(event))
  dispatch(setAppInstall({ installId: 'abc', installSecret: 'sesame' }))
  dispatch({ type: SET_USER, user: new User({ id: 1, accessToken: 'sesame' }) })

  expect(await dispatch(sendDiagnostics())).toBe('D-1')
  // One refusal is for the user's token and one for the app install, which is why both are set
  // above.
  expect(refuse).toHaveBeenCalledTimes(2)
  const [[report]] = save.mock.calls
  expect(report.logs.join('')).toContain('---- APP STARTING ----')
  expect(report.logs.join('')).toContain('{"accessToken":"***"}')
  expect(report.lastSentryEvent).toMatchObject({ extra: { count: 3 } })
  expect(JSON.stringify(report)).not.toContain('sesame')
  expect(getState().busy.isBusy).toBe(false)

  // A failure of the last attempt, without credentials, must reach the caller instead of becoming
  // a null result.
  save.mockRejectedValueOnce(new BackendError(BackendError.ConnectionFailed))
  await expect(dispatch(sendDiagnostics())).rejects.toMatchObject({ code: 'ConnectionFailed' })
})
