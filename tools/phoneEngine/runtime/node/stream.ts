/*
 * Takes only the path from the object it is given, and appends each written chunk to that file.
 */
import { appendFileSync } from './fs'

export const Writable = {
  toWeb: ({ path }: { path: string }) =>
    new WritableStream<Uint8Array>({ write: bytes => appendFileSync(path, bytes) }),
}
