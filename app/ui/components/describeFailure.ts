import { toError } from 'app/core/errors'
import { BackendError } from 'app/models/BackendError'

/** Support finds a failure of the back-end itself by the id of its request. */
export function describeFailure(error: unknown) {
  const { message } = toError(error)
  const isBackendFault = ['InternalError', 'InvalidRequest'].some(code =>
    BackendError.matchesCode(error, code),
  )
  return isBackendFault ? `${message}\n\nXRID: ${(error as BackendError).xrid}` : message
}
