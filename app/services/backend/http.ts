import { assert } from 'app/core/assert'
import { toError } from 'app/core/errors'
import type { Logger } from 'app/core/logging'
import { redact } from 'app/core/redact'
import { BackendError } from 'app/models/BackendError'
import { files } from 'app/platform/files'
import type { HttpResponse, RequestRecord } from './types'

// No normal response is this large. A larger one would be too much for a cheap phone.
const MAX_TEXT_BYTES = 32 * 2 ** 20
const MAX_FILE_BYTES = 256 * 2 ** 20

export interface HttpRequest {
  url: string
  method: string
  headers: Readonly<Record<string, string>>
  body?: BodyInit
  /** In milliseconds, until the response is complete. */
  timeout: number
  /** Cancels the request early. */
  signal?: AbortSignal
  /** True if a rejection by the server isn't an error to report. */
  canBeRefused?: boolean
  log: Logger
  fetch?: typeof fetch
}

export async function fetchText(request: HttpRequest): Promise<{ response: HttpResponse }> {
  const exchange = await send(request)
  const decoder = new TextDecoder()
  let text = ''
  await receive(exchange, MAX_TEXT_BYTES, bytes => {
    text += decoder.decode(bytes, { stream: true })
  })
  text += decoder.decode()
  exchange.response.body = text
  logBody(exchange.response, text, request.log)
  return { response: exchange.response }
}

/** Downloads a response to a new file. */
export async function fetchFile(
  request: HttpRequest,
  getPath: (response: HttpResponse) => string,
): Promise<{ path: string; response: HttpResponse }> {
  const exchange = await send(request)
  const path = getPath(exchange.response)
  request.log.trace(`downloading file to path=${path}`)
  const writer = (await files.openWritable(path)).getWriter()
  try {
    await receive(exchange, MAX_FILE_BYTES, bytes => writer.write(bytes))
    await writer.close()
  } catch (error) {
    await writer.abort().catch(() => {})
    await files.delete(path)
    throw error
  }
  return { path, response: exchange.response }
}

class ReceivedResponse implements HttpResponse {
  readonly status: number
  readonly headers: Headers
  readonly xrid: string
  readonly receivedTime = Temporal.Now.instant()
  /**
   * Only set if the server accepted the request. Private, because it may contain secrets, and
   * errors are logged with their public fields.
   */
  #body = ''

  constructor(
    readonly request: RequestRecord,
    { status, headers }: Response,
  ) {
    this.status = status
    this.headers = headers
    this.xrid = headers.get('X-Request-ID') ?? '-'
  }

  set body(text: string) {
    this.#body = text
  }

  get json(): unknown {
    try {
      return JSON.parse(this.#body)
    } catch (cause) {
      // Leave out `response`, because this may be a Wi-Fi network's login page and not from the
      // backend.
      const { xrid, request } = this
      throw new BackendError(BackendError.InternalError, { xrid, request, cause })
    }
  }
}

interface Exchange {
  answer: Response
  response: ReceivedResponse
  /** Aborted if the caller cancels the request or if it times out. */
  end: AbortSignal
  fail(error: unknown): BackendError
}

/** Sends the request and checks the status. The body is read later. */
async function send(options: HttpRequest): Promise<Exchange> {
  const { url, method, headers, body, timeout, signal, log, fetch = globalThis.fetch } = options
  assert(!body || headers['Content-Type'], 'must specify a content-type with a body')
  const request = { method, url, headers: redact(headers), sentTime: Temporal.Now.instant() }
  const fail = (error: unknown) => {
    const cause = toError(error)
    const level = signal?.aborted ? 'DEBUG' : 'WARN'
    log.log(level, `received network error=${toError(cause.cause ?? cause).message} xrid=-`)
    return new BackendError(BackendError.ConnectionFailed, { request, cause })
  }

  log.debug(`opening http request to url=${url}, method=${method}`)
  const limit = AbortSignal.timeout(timeout)
  const end = signal ? AbortSignal.any([signal, limit]) : limit
  let answer: Response
  try {
    answer = await fetch(url, { method, headers, body, signal: end, credentials: 'omit' })
  } catch (error) {
    throw fail(error)
  }
  const response = new ReceivedResponse(request, answer)
  log.info(`received response status=${response.status} xrid=${response.xrid}`)
  try {
    throwIfNotOk(response, options)
  } catch (error) {
    answer.body?.cancel().catch(() => {})
    throw error
  }
  return { answer, response, end, fail }
}

async function receive(
  { answer, response, end, fail }: Exchange,
  maxBytes: number,
  onBytes: (bytes: Uint8Array<ArrayBuffer>) => unknown,
) {
  const reader = answer.body?.getReader()
  if (!reader) return
  const stop = () => {
    reader.cancel().catch(() => {})
  }
  // If a phone loses the connection before the response is read, the response never ends, not even
  // when `end` is aborted. So cancel the reader, too.
  end.addEventListener('abort', stop)
  try {
    let size = 0
    while (!end.aborted) {
      const { done, value } = await reader.read().catch(error => {
        throw fail(error)
      })
      if (done && end.aborted) break
      if (done) return
      size += value.byteLength
      if (size > maxBytes) {
        const { request, xrid } = response
        const message = 'The answer of the server is too large.'
        throw new BackendError(BackendError.InternalError, { message, request, response, xrid })
      }
      await onBytes(value)
    }
    throw fail(end.reason)
  } catch (error) {
    stop()
    throw error
  } finally {
    end.removeEventListener('abort', stop)
  }
}

function throwIfNotOk(response: HttpResponse, { canBeRefused, log }: HttpRequest) {
  const { status, xrid, request } = response
  const refusal = judge(status)
  if (!refusal) return
  const [kind, usualLevel, code] = refusal
  const level = canBeRefused && kind === 'client' ? 'WARN' : usualLevel
  log.log(level, `received ${kind} error status=${status} xrid=${xrid}`)
  throw new BackendError(code, { xrid, request, response })
}

function judge(status: number) {
  if (status === 499) return ['network', 'WARN', BackendError.ConnectionFailed] as const
  if (status >= 400 && status < 499)
    return ['client', 'ERROR', BackendError.InvalidRequest] as const
  if (status >= 502 && status <= 504)
    return ['server', 'INFO', BackendError.ConnectionFailed] as const
  if (status >= 500 && status < 600) return ['server', 'ERROR', BackendError.InternalError] as const
  return undefined
}

function logBody({ headers, xrid }: HttpResponse, text: string, log: Logger) {
  if (!log.isEnabledFor('TRACE')) return
  const type = headers.get('Content-Type')
  const body = type === 'application/json' ? text : `<${type} ...>`
  log.trace(`received response xrid=${xrid} body=${body}`)
}
