/*
 * Recognises files among the values of a request and stores them, with the bytes and the
 * describing row under the same new ID.
 */
import type { Call } from './Call'

/** A file that was sent with a request. */
export interface Upload {
  type: string
  bytes: Uint8Array<ArrayBuffer>
}

export const isUpload = (value: unknown): value is Upload =>
  (value as Upload | null)?.bytes instanceof Uint8Array

export function saveFile({ type, bytes }: Upload, call: Call) {
  const id = call.db.createId()
  call.db.writeFile(id, bytes)
  return call.db.files.save({ id, type, driver_id: call.driver().id })
}
