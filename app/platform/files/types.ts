/** Files by absolute path. The folder of a new file must exist. */
export interface Files {
  /** Kept, and part of the phone's backups. This path and the next two end without a slash. */
  readonly documents: string
  /** Kept and backed up like the documents; for what the application itself looks after. */
  readonly library: string
  /** Left out of backups; the system may empty it. */
  readonly temporary: string

  /** Creates missing folders above it too; one that exists already is left as it is. */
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

  /** Texts and files, given by their paths, one after the other as the body of a request. */
  openBody(parts: readonly (string | { path: string })[]): Promise<BodyInit>
  /** Writes a new file piece by piece. */
  openWritable(path: string): Promise<WritableStream<Uint8Array<ArrayBuffer>>>

  /** Replaces a file at `to`, as does `copy`. */
  move(from: string, to: string): Promise<void>
  copy(from: string, to: string): Promise<void>
  /** A file, or a folder with all it holds; nothing happens when there is none. */
  delete(path: string): Promise<void>

  /** An address under which an image can show the file. */
  uri(path: string): Promise<string>
}
