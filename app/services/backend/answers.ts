import { describeError } from 'app/core/errors'
import type { Logger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import type { Field } from './selection'
import type { HttpResponse } from './types'

/** Returns the data of a GraphQL response, or throws its first error. */
export function readData(response: HttpResponse, log: Logger): unknown {
  const { xrid, request } = response
  const answer = response.json as { errors?: unknown; data?: unknown } | null
  const errors = Array.isArray(answer?.errors) ? answer.errors : []
  for (const error of errors) {
    log.info(`received graphql error code=${error?.code} message=${error?.message} xrid=${xrid}`)
  }
  if (errors.length === 0) return answer?.data
  const code = errors[0]?.code
  const isKnown = typeof code === 'string' && Reflect.get(BackendError, code) === code
  throw new BackendError(isKnown ? code : BackendError.InternalError, {
    xrid,
    request,
    response,
    errors,
  })
}

/**
 * Returns the data if the backend has sent what was requested. Invalid items of a list are left
 * out, because one of them must not hide the others from the driver.
 */
export function readAnswer<T>(
  expected: Field<T>,
  value: unknown,
  response: HttpResponse,
  log: Logger,
) {
  const { xrid, request } = response
  const leaveOut = (error: unknown) =>
    log.error(`left out an unusable item, error=${describeError(error)} xrid=${xrid}`)
  try {
    return expected.read(value, 'data', leaveOut)
  } catch (cause) {
    log.error(`received unusable answer, error=${describeError(cause)} xrid=${xrid}`)
    const code = cause instanceof BackendError ? cause.code : BackendError.InternalError
    throw new BackendError(code, { xrid, request, response, cause })
  }
}
