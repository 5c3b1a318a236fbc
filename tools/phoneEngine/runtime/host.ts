type Content = string | ArrayBuffer | ArrayBufferView

/** The functions that the program around the engine provides. See ../host. */
interface Host {
  print(...texts: unknown[]): void
  now(): number
  exit(code: number): never
  env(name: string): string | undefined
  cwd(): string
  pid(): number
  arguments(): string[]

  /** Without a time, the timer runs as soon as nothing else has to run. */
  setTimer(run: () => void, ms: number | undefined, isRepeated: boolean): number
  clearTimer(this: void, id: unknown): void

  /** Pass all arguments. Otherwise, the program uses those of an earlier call. */
  read(path: string, offset: number | null, length: number | undefined): ArrayBuffer
  /** "w" replaces the file, "a" appends to it, and "r+" writes at the offset. */
  write(path: string, content: Content, mode: 'w' | 'a' | 'r+', offset?: number | null): void
  stat(path: string): { size: number; isFolder: boolean; mtimeMs: number } | null
  mkdir(path: string): void
  remove(path: string): void
  rename(from: string, to: string): void
  copy(from: string, to: string): void
  list(path: string): string[]

  sqlOpen(path: string): number
  sqlClose(database: number): void
  sqlExec(database: number, sql: string): void
  sqlInTransaction(database: number): boolean
  sqlPrepare(database: number, sql: string): number
  sqlRun(statement: number, values: unknown[]): { changes: number; lastInsertRowid: number }
  sqlAll(statement: number, values: unknown[]): Record<string, unknown>[]
  sqlFinalize(statement: number): void

  /** Returns the format's ID and its pattern. */
  dateOpen(locale: string, skeleton: string, timeZone: string): [number, string]
  /** Returns the text, followed by the kind, start and end of each field. */
  dateFormat(format: number, ms: number): [string, ...number[]]
  /** Returns the name as the database spells it, or the phone's time zone if no name is given. */
  timeZone(name?: string): string | undefined
}

declare global {
  var __host: Host
  /** Replaces a module with something else. */
  var __standIn: (module: unknown, exports: unknown) => void
}

export const host = globalThis.__host
