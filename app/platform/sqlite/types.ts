export type SqliteValue = string | number | boolean | Uint8Array | null

export type SqliteRow = Record<string, SqliteValue>

/** One statement runs at a time on a connection: the phone would run two of them side by side. */
export interface SqliteConnection {
  prepare(sql: string): Promise<SqliteStatement>
  isInTransaction(): Promise<boolean>
  close(): Promise<void>
}

/** After a failure a statement is good for nothing but `finalize`, which then fails once more. */
export interface SqliteStatement {
  /** For a statement that changes rows. */
  run(values: SqliteValue[]): Promise<{ changes: number; lastInsertRowId: number }>
  /** For every other statement; gives its rows. */
  all(values: SqliteValue[]): Promise<SqliteRow[]>
  finalize(): Promise<void>
}

export interface Sqlite {
  /** Opens the database file of that name, and creates it when missing. */
  open(name: string): Promise<SqliteConnection>
  /** Opens a copy of a whole database file; what is written to it is not kept. */
  openCopy(contents: Uint8Array): Promise<SqliteConnection>
  exists(name: string): Promise<boolean>
  /** Gives a closed database file another name, in place of any file that has it. */
  rename(name: string, newName: string): Promise<void>
  /** The path of the closed file for `ATTACH`. */
  locate(name: string): string
  /**
   * Asks a browser not to delete anything when the disk gets full, and gives whether it agrees. It may
   * ask the user first.
   */
  askToKeepFiles(): Promise<boolean>
}
