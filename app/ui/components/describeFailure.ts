import { toError } from 'app/core/errors'
import { BackendError } from 'app/models/BackendError'

/**
 * Returns the error's message. If the backend itself failed, adds the ID by which support finds the
 * request.
 */
export function describeFailure(error: unknown) {
  const { message } = toError(error)
  const isBackendFault = ['InternalError', 'InvalidRequest'].some(code =>
    BackendError.matchesCode(error, code),
  )
  return isBackendFault ? `${message}\n\nXRID: ${(error as BackendError).xrid}` : message
}
