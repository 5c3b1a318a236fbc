/*
 * Builds Blob and Response on top of Buffer. A Blob joins its parts into one buffer when it is
 * made, and a Response turns content that isn't a stream yet into the stream of a Blob. The text
 * and json methods of a Response go through its arrayBuffer, which drains the body and keeps it
 * locked, so only one of the three can be called, and only once.
 */
import { Buffer } from './buffer'

type Part = Blob | string | ArrayBuffer | ArrayBufferView

export class Blob {
  readonly #bytes: Buffer
  readonly type: string

  constructor(parts: readonly Part[] = [], { type = '' } = {}) {
    this.#bytes = Buffer.concat(
      parts.map(part => (part instanceof Blob ? part.#bytes : read(part))),
    )
    this.type = type
  }

  get size() {
    return this.#bytes.length
  }

  async arrayBuffer() {
    // The copy gives callers an ArrayBuffer with exactly these bytes, whatever memory lies under
    // the Buffer. They can change it without changing the Blob.
    return Uint8Array.from(this.#bytes).buffer
  }

  async text() {
    return this.#bytes.toString()
  }

  slice(from?: number, to?: number, type?: string) {
    return new Blob([this.#bytes.slice(from, to)], { type })
  }

  stream() {
    const bytes = Uint8Array.from(this.#bytes)
    return new ReadableStream<Uint8Array>({
      start(controller) {
        controller.enqueue(bytes)
        controller.close()
      },
    })
  }
}

function read(part: string | ArrayBuffer | ArrayBufferView) {
  if (typeof part === 'string') return Buffer.from(part)
  // A view may cover only a part of its memory, so its offset and length have to be passed on.
  // With part.buffer alone, bytes outside of the view would get in.
  return ArrayBuffer.isView(part)
    ? new Uint8Array(part.buffer, part.byteOffset, part.byteLength)
    : new Uint8Array(part)
}

interface ResponseOptions {
  status?: number
  headers?: HeadersInit
}

/** Behaves like the response of Expo's `fetch`. */
export class Response {
  readonly status: number
  readonly ok: boolean
  readonly headers: Headers
  readonly body: ReadableStream<Uint8Array>

  constructor(content?: Part | ReadableStream, { status = 200, headers }: ResponseOptions = {}) {
    this.status = status
    this.ok = status >= 200 && status < 300
    this.headers = new Headers(headers)
    this.body = content instanceof ReadableStream ? content : new Blob([content ?? '']).stream()
  }

  async arrayBuffer() {
    const parts: Uint8Array[] = []
    const reader = this.body.getReader()
    for (let part = await reader.read(); !part.done; part = await reader.read()) {
      parts.push(part.value)
    }
    return new Blob(parts).arrayBuffer()
  }

  text = async () => Buffer.from(await this.arrayBuffer()).toString()
  json = async () => JSON.parse(await this.text())
}
