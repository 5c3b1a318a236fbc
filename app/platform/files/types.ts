/** Files by absolute path. The folder of a new file must exist. */
export interface Files {
  /** Kept, and included in the phone's backups. This path and the next two end without a slash. */
  readonly documents: string
  /** Kept and backed up like the documents. For files that the app manages itself. */
  readonly library: string
  /** Not included in backups. The system may empty this folder. */
  readonly temporary: string

  /** Also creates missing parent folders. Does nothing if the folder exists. */
  createFolder(path: string): Promise<void>
  list(folder: string): Promise<string[]>
  exists(path: string): Promise<boolean>
  size(path: string): Promise<number>
  /** In hexadecimal. */
  md5(path: string): Promise<string>

  readText(path: string): Promise<string>
  readBytes(path: string): Promise<Uint8Array<ArrayBuffer>>
  /** Text is written as UTF-8. */
  write(path: string, content: string | Uint8Array<ArrayBuffer>): Promise<void>
  append(path: string, content: string | Uint8Array<ArrayBuffer>): Promise<void>

  /**
   * Returns texts and files, one after another, as the body of a request. Files are given by their
   * paths.
   */
  openBody(parts: readonly (string | { path: string })[]): Promise<BodyInit>
  /** Writes a new file piece by piece. */
  openWritable(path: string): Promise<WritableStream<Uint8Array<ArrayBuffer>>>

  /** Replaces an existing file at `to`. So does `copy`. */
  move(from: string, to: string): Promise<void>
  copy(from: string, to: string): Promise<void>
  /** Deletes a file, or a folder with everything in it. Does nothing if it doesn't exist. */
  delete(path: string): Promise<void>

  /** Returns an address from which an image can load the file. */
  uri(path: string): Promise<string>
}
