/*
 * Builds, queues and sends HTTP requests to the backend and turns the answers into typed results
 * or errors. GraphQL operations enter through `run`, other data through `getJSON` and `getFile`,
 * on which picture downloads and uploads are built. They share `createRequest` for headers and
 * timeouts, and usually pass through `execute`, which waits for the throttle and notifies
 * listeners. `post`, `ping` and operations with `throttle` off go out directly and unheard.
 * `initialize` must run first if requests are to identify the app and device.
 */
import { Emitter } from 'app/core/Emitter'
import { toError } from 'app/core/errors'
import { isFileName } from 'app/core/isFileName'
import { getLogger } from 'app/core/logging'
import { SystemInfo } from 'app/core/SystemInfo'
import { BackendError } from 'app/models/BackendError'
import { files } from 'app/platform/files'
import { readAnswer, readData } from './answers'
import { authorize, type Credentials } from './credentials'
import { contentTypeForPath, extensionForContentType } from './fileTypes'
import { fetchFile, fetchText, type HttpRequest } from './http'
import { type Attachment, encodeMultipart } from './multipart'
import { OperationThrottle } from './OperationThrottle'
import { type GraphQLRequest, object, text } from './selection'
import type {
  BackendConnection,
  BackendEvents,
  DirectOptions,
  HttpResponse,
  RequestOptions,
} from './types'

const logger = getLogger('app.services.backend.http')

/** The timeout for files and other large data, because they take long on a slow network. */
export const FILE_TIMEOUT = 5 * 60_000

/** The upload speed in remote places, in bytes per millisecond. */
const SLOWEST_UPLOAD = 5

export interface HttpClientOptions {
  /**
   * Paths starting with a slash are appended to it, so it must not end with one.
   */
  apiUrl: string
  /** In milliseconds. */
  defaultTimeout?: number
  operationsPerSecond?: number
  /** Replaces the platform's own `fetch`. */
  fetch?: typeof fetch
}

interface HttpOptions extends Omit<RequestOptions, 'body'> {
  credentials?: Credentials | null
  body?: BodyInit
}

export interface RunOptions {
  attachments?: readonly Attachment[]
  /** If false, the operation doesn't wait its turn, and listeners aren't notified. */
  throttle?: boolean
  /** In milliseconds. The time to send the request is added to it. */
  answerTimeout?: number
}

/** Sends requests to the backend. */
export class HttpClient extends Emitter<BackendEvents> implements BackendConnection {
  private readonly apiUrl: string
  private readonly defaultTimeout: number
  private readonly throttle: OperationThrottle
  private readonly fetch: HttpClientOptions['fetch']
  /**
   * Empty until `initialize` has run, so earlier requests go out without these headers.
   */
  private identityHeaders: Readonly<Record<string, string>> = {}

  constructor(options: HttpClientOptions) {
    super()
    const { apiUrl, defaultTimeout = 30_000, operationsPerSecond = 2, fetch } = options
    this.apiUrl = apiUrl
    this.defaultTimeout = defaultTimeout
    this.throttle = new OperationThrottle({ operationsPerSecond })
    this.fetch = fetch
  }

  async initialize() {
    const { appVersion, appBuildNumber } = SystemInfo
    const headers = {
      'User-Agent': SystemInfo.userAgent,
      'X-App-ID': SystemInfo.appBundleId,
      'X-App-Version': `${appVersion} (${appBuildNumber})`,
      'X-Device-Hardware': SystemInfo.hardwareId,
      'X-Device-ID': SystemInfo.uniqueId,
      'X-Device-OS': SystemInfo.osId,
      'X-Screen-Scale': SystemInfo.screenScale,
    }
    // Characters outside printable ASCII become question marks, so `Zoë’s phone` is sent as `Zo??s
    // phone`.
    this.identityHeaders = Object.fromEntries(
      // A phone's name may contain characters that headers can't.
      Object.entries(headers).map(([name, value]) => [name, value.replace(/[^ -~]/g, '?')]),
    )
  }

  /** Runs one GraphQL operation. */
  async run<T>(
    credentials: Credentials | null,
    request: GraphQLRequest<T>,
    variables: object,
    { attachments = [], throttle = true, answerTimeout = this.defaultTimeout }: RunOptions = {},
  ): Promise<T> {
    // Created once per operation, so that sending and reading the answer log under the same
    // request number.
    const log = createRequestLogger()
    const url = `${this.apiUrl}/v1/graphql`
    const operation = { query: request.text, variables }
    // Encoding happens inside `send`, so a queued operation doesn't build its body before its
    // turn, and listeners also hear of a failure to encode.
    const send = async () => {
      const { type, body, sendingTime } = await encodeOperation(operation, attachments)
      const headers = { 'Content-Type': type }
      // With the default of 30,000 ms, a body of 10,000 characters adds 2,000 ms, which gives
      // 32,000 ms.
      const timeout = answerTimeout + sendingTime
      const options = { url, method: 'POST', headers, body, credentials, timeout }
      const { response } = await fetchText(this.createRequest(options, log))
      // Errors in the GraphQL answer are thrown here, within `send`, so that `execute` can report
      // them.
      return { response, data: readData(response, log) }
    }
    const { response, data } = await (throttle ? this.execute('POST', url, send) : send())
    // Runs after the listeners were notified: an answer of the wrong shape rejects the call, but
    // was already reported as a `response`.
    return readAnswer(request.data, data, response, log)
  }

  ping(timeout: number) {
    return this.post('/v1/ping', { timeout })
  }

  async post(path: string, { signal, ...options }: DirectOptions) {
    const request = this.createRequest({ ...options, url: `${this.apiUrl}${path}`, method: 'POST' })
    // `createRequest` copies only the fields it knows, so `signal` has to be added afterwards.
    const { response } = await fetchText({ ...request, signal, canBeRefused: true })
    return response
  }

  async getJSON(options: HttpOptions) {
    const request = this.createRequest(options)
    const { response } = await this.execute(request.method, request.url, () => fetchText(request))
    return response
  }

  async getFile({ path, timeout = FILE_TIMEOUT, ...options }: HttpOptions & { path?: string }) {
    // Replaces the JSON default of `createRequest`, unless the caller asks for a type of its own.
    const headers = { Accept: '*/*', ...options.headers }
    const request = this.createRequest({ ...options, headers, timeout })
    // The file name is chosen only when the headers have arrived, because its extension depends on
    // the content type.
    const file = await this.execute(request.method, request.url, () =>
      fetchFile(request, ({ headers }) => {
        const extension = extensionForContentType(headers.get('Content-Type'))
        return `${files.temporary}/${crypto.randomUUID()}.${extension}`
      }),
    )
    // The file is moved only when complete, so a failed download leaves an existing file at `path`
    // untouched.
    if (path) await files.move(file.path, path)
    const { response } = file
    const result = { path: path ?? file.path, headers: response.headers, xrid: response.xrid }
    const type = response.headers.get('Content-Type')
    request.log.debug(`received file type=${type} written to path=${result.path}`)
    return result
  }

  /** Downloads a picture from the backend to a temporary file. */
  async getImage(credentials: Credentials, folder: 'avatars' | 'files', id: string) {
    // The ID is also used as a file name.
    if (!isFileName(id)) throw new BackendError(BackendError.InvalidRequest)
    const url = `${this.apiUrl}/v1/${folder}/${encodeURIComponent(id)}`
    const file = await this.getFile({ url, headers: { Accept: 'image/*' }, credentials })
    if (file.headers.get('Content-Type')?.startsWith('text/')) {
      // This is the login page of a Wi-Fi network. It must not be saved as the picture.
      await files.delete(file.path)
      throw new BackendError(BackendError.ConnectionFailed, { xrid: file.xrid })
    }
    return { path: file.path }
  }

  async uploadFile(credentials: Credentials, path: string) {
    logger.debug(`uploading file from path=${path}`)
    // The file is opened before the request is queued, so a file that can't be opened fails
    // without a request or an event.
    const response = await this.getJSON({
      url: `${this.apiUrl}/v1/files`,
      method: 'POST',
      headers: { 'Content-Type': contentTypeForPath(path) },
      body: await files.openBody([{ path }]),
      timeout: FILE_TIMEOUT,
      credentials,
    })
    const { id } = readAnswer(object({ id: text }), response.json, response, logger)
    // Without an ID, nothing can refer to the file.
    if (!id) throw new BackendError(BackendError.InternalError, { xrid: response.xrid })
    logger.debug(`created new file id=${id}`)
    return id
  }

  private createRequest(options: HttpOptions, log = createRequestLogger()): HttpRequest {
    const { url, method = 'GET', body, timeout = this.defaultTimeout, credentials } = options
    // Later entries win, so the caller's headers can replace any of the others, provided the names
    // are spelled the same way. Missing credentials add no header at all.
    const headers = {
      ...this.identityHeaders,
      Accept: 'application/json',
      ...(credentials && { Authorization: authorize(credentials) }),
      ...options.headers,
    }
    return { url, method, headers, body, timeout, log, fetch: this.fetch }
  }

  /** Sends a request when it is its turn, and notifies the listeners. */
  private execute<T extends { response: HttpResponse }>(
    method: string,
    url: string,
    send: () => Promise<T>,
  ) {
    // `request` is emitted when the turn comes, not when the request is queued. Exactly one
    // `response` or `error` follows it.
    return this.throttle.add(async () => {
      this.emit('request', { method, url })
      const result = await send().catch(error => {
        // An error that carries a response, such as a status of 403, means the server was reached
        // and is reported as a `response`. A lost connection or a timeout has none and is reported
        // as an `error`.
        const response = error instanceof BackendError && error.response
        if (response) this.emit('response', response as HttpResponse)
        else this.emit('error', toError(error))
        // Rethrown so that the caller sees the failure and the `response` below isn't emitted as
        // well.
        throw error
      })
      this.emit('response', result.response)
      return result
    })
  }
}

/**
 * `sendingTime` is what `run` adds to the time allowed for the answer. With attachments it is a
 * flat `FILE_TIMEOUT`, otherwise it grows with the length of the body.
 */
async function encodeOperation(operation: object, attachments: readonly Attachment[]) {
  if (attachments.length > 0) {
    return { ...(await encodeMultipart(operation, attachments)), sendingTime: FILE_TIMEOUT }
  }
  const body = JSON.stringify(operation)
  return { type: 'application/json', body, sendingTime: Math.ceil(body.length / SLOWEST_UPLOAD) }
}

/**
 * Shared by all clients, so a number identifies one request in the log until the app restarts.
 */
let requestCount = 0

function createRequestLogger() {
  // Kept in a constant, because the filter runs later, when the counter may have moved on.
  const request = ++requestCount
  return logger.withFilter(record => ({
    ...record,
    message: `request=${request} ${record.message}`,
  }))
}
