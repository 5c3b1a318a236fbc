import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'

export interface DispatchHandlers<T> {
  /**
   * Awaited after the commit and before the next transaction. If it fails, the caller gets the
   * error.
   */
  onSuccess?: (result: T) => Promise<unknown>
  /** Receives the error, which the caller gets as well. */
  onError?: (error: unknown) => Promise<unknown>
}

const logger = getLogger('app.core.database.store')

export async function handleSuccess<T>(result: T, { onSuccess }: DispatchHandlers<T>) {
  try {
    await onSuccess?.(result)
  } catch (error) {
    reportFailure('onSuccess', error)
    throw error
  }
}

export async function handleFailure(
  error: unknown,
  { onError }: DispatchHandlers<never>,
): Promise<never> {
  try {
    await onError?.(error)
  } catch (handlerError) {
    reportFailure('onError', handlerError, `, squashing original error=${toError(error).name}`)
    throw handlerError
  }
  throw error
}

function reportFailure(block: string, thrown: unknown, consequence = '') {
  const { name, message } = toError(thrown)
  logger.error(
    `error occurred while executing the ${block} block of a transaction, name=${name} message=${message}${consequence}`,
  )
}
