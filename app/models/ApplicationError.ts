import { createErrorClass } from 'app/core/createErrorClass'

/** How far the ELD module's clock and the phone's may differ before one of them counts as wrong. */
export const MAX_DEVICE_CLOCK_DRIFT_MS = 30 * 60_000
/** How far the phone's clock may differ from the backend's before it counts as wrong. */
export const MAX_BACKEND_CLOCK_DRIFT_MS = 30 * 60_000

const messages: Record<string, string> = {
  ClockMismatchError: 'The clock on your mobile device appears to be set incorrectly.',
}

/** An error in the app itself, not in the backend. */
export class ApplicationError extends createErrorClass(
  'ApplicationError',
  { ClockMismatchError: 'ClockMismatchError' },
  code => messages[code],
  'app error code was not recognized',
) {}
