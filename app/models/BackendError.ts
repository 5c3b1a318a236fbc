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
  /** The back-end's id of the failed request. */
  xrid?: string | null
  /** The errors of a GraphQL answer. */
  errors?: readonly unknown[]
  request?: unknown
  response?: unknown
  [field: string]: unknown
}

/** A failed operation of the back-end. */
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

/** Whether whatever is asked next would fail too: there is no connection, or no longer any access. */
export const concernsEverything = (error: unknown) =>
  BackendError.matchesCode(
    error,
    BackendError.ConnectionFailed,
    BackendError.DriverLockError,
    BackendError.InvalidClientCredentials,
  )

/** Whether the same request would be refused again, however often it is sent. */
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

/** The request came with an old log-in, too slowly, as on a weak line, or with too many others. */
const passingStatuses: readonly unknown[] = [401, 408, 429]
