import { getLogger } from 'app/core/logging'

export interface DispatchHandlers<T> {
  /** Awaited after the commit, before the next transaction; its failure reaches the caller. */
  onSuccess?: (result: T) => Promise<unknown>
  /** Sees the failure, which reaches the caller all the same. */
  onError?: (error: unknown) => Promise<unknown>
}

const logger = getLogger('app.core.database.store')

export async function handleSuccess<T>(result: T, { onSuccess }: DispatchHandlers<T>) {
  try {
    await onSuccess?.(result)
  } catch (error) {
    logger.error(
      `error occurred while executing the onSuccess block of a transaction, ${describe(error)}`,
    )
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
    logger.error(
      `error occurred while executing the onError block of a transaction, ${describe(handlerError)}, squashing original error=${nameOf(error)}`,
    )
    throw handlerError
  }
  throw error
}

export function describe(error: unknown) {
  return `name=${nameOf(error)}, message=${error instanceof Error ? error.message : error}`
}

function nameOf(error: unknown) {
  return error instanceof Error ? error.name : typeof error
}
