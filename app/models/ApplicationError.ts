import { createErrorClass } from 'app/core/createErrorClass'

/** The largest lead of an ELD record's own time over the phone's when the record came in. */
export const MAX_DEVICE_CLOCK_DRIFT_MS = 30 * 60_000
/** The largest difference between the back-end's clock and the phone's. */
export const MAX_BACKEND_CLOCK_DRIFT_MS = 30 * 60_000

const messages: Record<string, string> = {
  ClockMismatchError: 'The clock on your mobile device appears to be set incorrectly.',
}

/** A failure of the application itself. */
export class ApplicationError extends createErrorClass(
  'ApplicationError',
  { ClockMismatchError: 'ClockMismatchError' },
  code => messages[code],
  'app error code was not recognized',
) {}
