export type SqliteValue = string | number | boolean | Uint8Array | null

export type SqliteRow = Record<string, SqliteValue>

/**
 * Run only one statement at a time on a connection, because the phone would run two of them in
 * parallel.
 */
export interface SqliteConnection {
  prepare(sql: string): Promise<SqliteStatement>
  isInTransaction(): Promise<boolean>
  close(): Promise<void>
}

/**
 * After a failure, the only thing left to do with a statement is `finalize`, which then fails
 * again.
 */
export interface SqliteStatement {
  /** Runs a statement that changes rows. */
  run(values: SqliteValue[]): Promise<{ changes: number; lastInsertRowId: number }>
  /** Runs any other statement, and returns its rows. */
  all(values: SqliteValue[]): Promise<SqliteRow[]>
  finalize(): Promise<void>
}

export interface Sqlite {
  /** Opens the database file with this name, and creates it if it is missing. */
  open(name: string): Promise<SqliteConnection>
  /** Opens a copy of a whole database file. Changes to the copy aren't kept. */
  openCopy(contents: Uint8Array): Promise<SqliteConnection>
  exists(name: string): Promise<boolean>
  /** Renames a closed database file, and replaces any file that has the new name. */
  rename(name: string, newName: string): Promise<void>
  /** Returns the path of a closed file for `ATTACH`. */
  locate(name: string): string
  /**
   * Asks a browser not to delete anything when the disk gets full. Returns true if the browser
   * agrees, which may ask the user first.
   */
  askToKeepFiles(): Promise<boolean>
}
