type Content = string | ArrayBuffer | ArrayBufferView

/** What the program around the engine offers: see ../host. */
interface Host {
  print(...texts: unknown[]): void
  now(): number
  exit(code: number): never
  env(name: string): string | undefined
  cwd(): string
  pid(): number
  arguments(): string[]

  /** Without a time it runs as soon as nothing else wants to. */
  setTimer(run: () => void, ms: number | undefined, isRepeated: boolean): number
  clearTimer(this: void, id: unknown): void

  read(path: string, offset?: number | null, length?: number): ArrayBuffer
  /** "w" begins anew, "a" appends, "r+" writes at the offset. */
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

  /** Gives the id of the format, and its pattern. */
  dateOpen(locale: string, skeleton: string, timeZone: string): [number, string]
  /** Gives the text, then of each field its kind, begin and end. */
  dateFormat(format: number, ms: number): [string, ...number[]]
  /** Its name as the database spells it; without a name, the phone's own. */
  timeZone(name?: string): string | undefined
}

declare global {
  var __host: Host
  /** Puts something in the place of a module. */
  var __standIn: (module: unknown, exports: unknown) => void
}

export const host = globalThis.__host
