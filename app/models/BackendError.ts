import { createErrorClass } from 'app/core/createErrorClass'
import { nameTable } from 'app/core/nameTable'

const messages = {
  ConnectionFailed: 'Server connection failed. Please try again.',
  DriverLockError:
    'The app cannot acquire an exclusive lock on the driving records. If you logged into another app then you must logout of this one. Only one app can modify your records at a time.',
  InvalidRequest: 'The operation could not be completed.',
  InternalError: 'The server failed to complete the operation. Try again or contact support.',
  InvalidClientCredentials:
    'Your access has been revoked. You must logout and login again to continue. Until then your data will not be synced with the server.',
  InsufficientPermissions: 'The client is unauthorized to perform the requested operation.',
  InvalidUserCredentials: 'Invalid username or password.',
  NetworkError:
    'The server encountered a network error while performing the operation. Try again or contact support.',
  NodeNotFound: 'The requested resource could not be found.',
  NodeAlreadyExists: 'The resource already exists.',
  SendReportError: 'An error occurred while sending the report.',
  StaleOperation:
    'The operation failed because it was operating on stale data. In order to continue please try again.',
  ValidationError:
    'The supplied data failed input validation. Please check your form and try again.',
  TemporarilyDisabled: 'The requested operation is temporarily disabled. Please try again later.',
}

const codes = nameTable(...(Object.keys(messages) as (keyof typeof messages)[]))

interface BackendErrorOptions {
  message?: string | null
  /** The backend's ID of the failed request. */
  xrid?: string | null
  /** The errors in a GraphQL response. */
  errors?: readonly unknown[]
  request?: unknown
  response?: unknown
  [field: string]: unknown
}

/** An error reported by the backend, or a failed connection to it. */
export class BackendError extends createErrorClass(
  'BackendError',
  codes,
  code => messages[code as keyof typeof messages],
  'backend code was not recognized',
) {
  readonly xrid: string | null
  readonly errors?: readonly unknown[]
  readonly request?: unknown
  readonly response?: unknown

  constructor(code: string, options: BackendErrorOptions = {}) {
    const { xrid = '-', errors, request, response, ...others } = options
    super(code, others)
    this.xrid = xrid
    this.errors = errors
    this.request = request
    this.response = response
  }
}

/** Returns true if all other requests would fail, too: the phone is offline, or has lost access. */
export const affectsAllRequests = (error: unknown) =>
  BackendError.matchesCode(
    error,
    BackendError.ConnectionFailed,
    BackendError.DriverLockError,
    BackendError.InvalidClientCredentials,
  )

/** Returns true if the backend would reject the same request again, so that a retry can't help. */
export const isLastingRefusal = (error: unknown) =>
  BackendError.matchesCode(
    error,
    BackendError.InsufficientPermissions,
    BackendError.InvalidRequest,
    BackendError.NodeAlreadyExists,
    BackendError.ValidationError,
  ) && !passingStatuses.includes((error as StatusError).response?.status)

interface StatusError {
  response?: { status?: unknown }
}

/**
 * HTTP statuses that a retry can fix: the login had expired, the request took too long (for
 * example, on a slow connection), or there were too many requests.
 */
const passingStatuses: readonly unknown[] = [401, 408, 429]
