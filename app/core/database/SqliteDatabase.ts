import { getLogger } from 'app/core/logging'
import { sqlite } from 'app/platform/sqlite'
import type { SqliteRow } from 'app/platform/sqlite/types'
import { Connection, type SqliteArguments } from './Connection'
import { type StorageOperation, Transaction } from './Transaction'

const logger = getLogger('app.core.database.sqlite')

export class SqliteDatabase {
  private constructor(private readonly connection: Connection) {}

  get lastQuery() {
    return this.connection.lastQuery
  }

  static async open(name: string) {
    const database = new SqliteDatabase(new Connection(await sqlite.open(name)))
    try {
      // These two have to come first, in this order. Without the exclusive lock, there is no
      // write-ahead log in the browser, and a killed Node process can leave a corrupted file.
      await database.executeSql('PRAGMA locking_mode=EXCLUSIVE')
      await database.executeSql('PRAGMA journal_mode=WAL')
    } catch (error) {
      await database.close().catch(() => {})
      throw error
    }
    return database
  }

  /** Opens a copy of a whole database file, for reading. */
  static async openCopy(contents: Uint8Array) {
    return new SqliteDatabase(new Connection(await sqlite.openCopy(contents)))
  }

  async getLibraryVersion() {
    const result = await this.executeSql<{ version: string }>('SELECT sqlite_version() AS version')
    return result.one().version
  }

  /**
   * Sets a pragma. Returns the value in effect afterward, because SQLite may reject the change
   * without an error.
   */
  async ensurePragma(name: string, value: string) {
    const current = await this.readPragma(name)
    if (current === value) return current
    logger.debug(`changing pragma=${name} from=${current} to=${value}`)
    await this.executeSql(`PRAGMA ${name}=${value}`)
    return this.readPragma(name)
  }

  /** Runs one statement outside a transaction. */
  executeSql<Row = SqliteRow>(sql: string, args?: SqliteArguments) {
    return this.connection.inTurn(() => this.connection.run<Row>(sql, args))
  }

  /** Commits if the operation succeeds, and rolls everything back if it fails. */
  async transaction<T>(operation: StorageOperation<T>) {
    const transaction = new Transaction(this.connection)
    try {
      const result = await operation(transaction)
      await transaction.commit()
      return { result, rowsAffected: transaction.rowsAffected }
    } catch (error) {
      await transaction.rollback(error)
      throw error
    }
  }

  close() {
    return this.connection.inTurn(() => this.connection.close())
  }

  private async readPragma(name: string) {
    const result = await this.executeSql(`PRAGMA ${name}`)
    return String(result.scalar(name))
  }
}
