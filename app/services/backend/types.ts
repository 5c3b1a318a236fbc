import type { Listenable } from 'app/core/Emitter'
import type { Operations } from './operations'

/**
 * The carrier's backend. Operations reject with a `BackendError`, and are never retried
 * automatically. Responses keep the backend's own names, and its times as ISO 8601 text.
 */
export interface Backend extends BackendConnection, Operations {}

export interface BackendConnection extends Listenable<BackendEvents> {
  /** Has to be called first. `reset` deletes the data of the embedded backend. */
  initialize(options?: { reset?: boolean }): Promise<void>

  /** Checks if the backend can be reached. Doesn't wait its turn or notify listeners. */
  ping(timeout: number): Promise<HttpResponse>
  /** Like `ping`, but for any path. The backend may hold it open, and `signal` cancels it. */
  post(path: string, options: DirectOptions): Promise<HttpResponse>
  /** Sends a request to any address. */
  getJSON(options: RequestOptions): Promise<HttpResponse>
  /** Downloads a file to `path`, or to a new temporary file. */
  getFile(options: RequestOptions & { path?: string }): Promise<DownloadedFile>
}

/** Events of throttled requests. `ping`, `post` and diagnostic reports send none. */
export interface BackendEvents {
  /** The request is about to be sent. */
  request: Pick<RequestRecord, 'method' | 'url'>
  /** A response has arrived, even if it rejects the request. */
  response: HttpResponse
  /** The request has failed without a usable response. */
  error: Error
}

export interface RequestOptions {
  url: string
  method?: string
  headers?: Readonly<Record<string, string>>
  /** Requires a `Content-Type` header. */
  body?: string
  /** In milliseconds. */
  timeout?: number
}

export interface DirectOptions extends Pick<RequestOptions, 'headers' | 'body' | 'timeout'> {
  signal?: AbortSignal
}

export interface RequestRecord {
  readonly method: string
  readonly url: string
  /** The headers as sent, but without credentials. */
  readonly headers: Readonly<Record<string, string>>
  readonly sentTime: Temporal.Instant
}

export interface HttpResponse {
  readonly request: RequestRecord
  readonly status: number
  readonly headers: Pick<Headers, 'get'>
  /** The backend's ID of the request, or "-" if there is none. */
  readonly xrid: string
  readonly receivedTime: Temporal.Instant
  /** The body, parsed again on each access. Throws an error if it isn't JSON. */
  readonly json: unknown
}

export interface DownloadedFile {
  path: string
  headers: Pick<Headers, 'get'>
  xrid: string
}

/** The credentials of an installation of the app. */
export interface AppInstall {
  installId: string
  installSecret: string
}

export interface UserPassword {
  /** The driver's email address. */
  username: string
  password: string
}
