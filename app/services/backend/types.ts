import type { Listenable } from 'app/core/Emitter'
import type { Operations } from './operations'

/**
 * The carrier's back-end. Every operation fails with a `BackendError`; none is repeated by itself.
 * Answers keep the back-end's own names and its ISO 8601 texts of times.
 */
export interface Backend extends BackendConnection, Operations {}

export interface BackendConnection extends Listenable<BackendEvents> {
  /** Comes before everything else. `reset` wipes what the embedded back-end keeps. */
  initialize(options?: { reset?: boolean }): Promise<void>

  /** Asks whether the back-end can be reached; neither waits its turn nor causes an event. */
  ping(timeout: number): Promise<HttpResponse>
  /** The same for a POST to a path of the back-end's. It may be held open, and be broken off. */
  post(path: string, options: DirectOptions): Promise<HttpResponse>
  /** A request to any address. */
  getJSON(options: RequestOptions): Promise<HttpResponse>
  /** Downloads a file to `path`, or to a new temporary file. */
  getFile(options: RequestOptions & { path?: string }): Promise<DownloadedFile>
}

/** What happens to the requests that wait their turn. */
export interface BackendEvents {
  /** It is about to be sent. */
  request: Pick<RequestRecord, 'method' | 'url'>
  /** An answer came, be it a refusal. */
  response: HttpResponse
  /** It failed without a usable answer. */
  error: Error
}

export interface RequestOptions {
  url: string
  method?: string
  headers?: Readonly<Record<string, string>>
  /** Needs a `Content-Type` among the headers. */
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
  /** As sent, but without the values that give access. */
  readonly headers: Readonly<Record<string, string>>
  readonly sentTime: Temporal.Instant
}

export interface HttpResponse {
  readonly request: RequestRecord
  readonly status: number
  readonly headers: Pick<Headers, 'get'>
  /** The back-end's id of the request, "-" when it gave none. */
  readonly xrid: string
  readonly receivedTime: Temporal.Instant
  /** The body, read anew each time; fails when it is no JSON. */
  readonly json: unknown
}

export interface DownloadedFile {
  path: string
  headers: Pick<Headers, 'get'>
  xrid: string
}

/** What an installation of the application proves itself with. */
export interface AppInstall {
  installId: string
  installSecret: string
}

export interface UserPassword {
  /** The driver's e-mail address. */
  username: string
  password: string
}
