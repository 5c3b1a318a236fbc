/*
 * Opens a SQLite database, migrates it to the latest schema version and then runs operations on
 * it. `initialize` has to come first, since `db` throws while nothing is open. A dispatched
 * operation waits in the queue, runs as a transaction and passes through its handlers; if it
 * changed rows, the listeners hear of it before the caller gets the result. Migrations receive the
 * store itself and use the same path. Subclasses can replace how the file is opened and how a
 * transaction runs.
 */
import { assert } from 'app/core/assert'
import { Config } from 'app/core/Config'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { SqliteRow } from 'app/platform/sqlite/types'
import type { SqliteArguments } from './Connection'
import { type DispatchHandlers, handleFailure, handleSuccess } from './dispatchHandlers'
import { isDamage } from './failures'
import type { Schema } from './Schema'
import { SqliteDatabase } from './SqliteDatabase'
import type { StorageOperation } from './Transaction'
import { WorkQueue } from './WorkQueue'

export type ChangeListener = (modifiedTime: Temporal.Instant) => void

const logger = getLogger('app.core.database.store')

const longTransactionMs = 1500

/**
 * The app's database. Everything is read and written through `dispatch`, which runs one transaction
 * at a time in the order of the calls.
 */
export class LocalStore {
  private readonly queue = new WorkQueue()
  /**
   * As this is a set, a listener that is added twice is called once and removed by one call.
   */
  private readonly listeners = new Set<ChangeListener>()
  private openDatabase?: SqliteDatabase
  private modifiedTime?: Temporal.Instant

  constructor(
    readonly path: string,
    readonly schema: Schema,
    protected readonly connector: Pick<typeof SqliteDatabase, 'open'> = SqliteDatabase,
  ) {}

  get lastModifiedTime() {
    return this.modifiedTime
  }

  async initialize({ reset = false } = {}) {
    try {
      await this.open()
      // This must precede the migrations, which then find version 0 and build everything anew.
      if (reset) await this.dropAll()
      logger.info(`using SQLite version ${await this.db.getLibraryVersion()}`)
      await this.runMigrations()
    } catch (error) {
      // If opening failed, there is nothing to close and this fails too. The caller should get the
      // first error, not this one.
      await this.close().catch(() => {})
      throw error
    }
    this.modifiedTime = Temporal.Now.instant()
  }

  /** Returns 0 for a database without a schema. */
  async getVersion() {
    try {
      const result = await this.executeSql('SELECT version FROM schema LIMIT 1;')
      const version = Number(result.one().version)
      logger.debug(`found schema version=${version}`)
      return version
    } catch (error) {
      // Damage must not pass for an empty database, or the migrations would start from 0 on a
      // broken file. A subclass also needs this error to replace the file.
      if (isDamage(error)) throw error
      logger.debug('no schema detected')
      return 0
    }
  }

  async runMigrations() {
    const { latestVersion } = this.schema
    const version = await this.getVersion()
    if (version !== latestVersion) await this.migrate(version, latestVersion)
    logger.info(`database is at version=${latestVersion}`)
    return latestVersion
  }

  /** Removes every table, index and trigger. */
  async dropAll() {
    logger.warn('destroying the database')
    // SQLite refuses to change `sqlite_master` directly unless this is on.
    await this.executeSql('PRAGMA writable_schema=1;')
    await this.executeSql("DELETE FROM sqlite_master WHERE type IN ('table', 'index', 'trigger')")
    await this.executeSql('PRAGMA writable_schema=0;')
    // Deleting the entries doesn't free the pages of the tables, so the file is rebuilt without
    // them. VACUUM can't run inside a transaction, which is why these statements bypass
    // `dispatch`.
    await this.executeSql('VACUUM;')
  }

  /**
   * Runs one statement immediately, bypassing the queue. Only use this for maintenance while
   * nothing is dispatched.
   */
  async executeSql<Row = SqliteRow>(sql: string, args?: SqliteArguments) {
    const result = await this.db.executeSql<Row>(sql, args)
    if (result.rowsAffected > 0) this.notifyChange()
    return result
  }

  /** Runs the operation as one transaction. Resolves with its result after the commit. */
  dispatch<T>(operation: StorageOperation<T>, handlers: DispatchHandlers<T> = {}): Promise<T> {
    assert(typeof operation === 'function', 'thunk must be a function')
    // An operation must not await another `dispatch` of the store: that one can't start before the
    // operation ends, so both would wait forever. Nested work belongs in `tx.dispatch`.
    return this.queue.add(() => this.runTransaction(operation, handlers))
  }

  /** Calls the listener after each commit that changed rows, before the caller continues. */
  addChangeListener(listener: ChangeListener) {
    this.listeners.add(listener)
  }

  removeChangeListener(listener: ChangeListener) {
    this.listeners.delete(listener)
  }

  /** Closes the database after the transactions that are already dispatched. */
  async close() {
    // The empty operation goes to the end of the queue, so it finishes after everything dispatched
    // earlier.
    await this.dispatch(() => {})
    await this.db.close()
    this.openDatabase = undefined
  }

  protected get db() {
    assert(this.openDatabase, 'the database is not open')
    return this.openDatabase
  }

  protected async open() {
    this.openDatabase = await this.connector.open(this.path)
    await this.configure()
  }

  protected transact<T>(operation: StorageOperation<T>) {
    return this.db.transaction(operation)
  }

  private async configure() {
    const journalMode = await this.db.ensurePragma('journal_mode', 'wal')
    // SQLite may keep another mode, and reports the one in effect. The store works with it all the
    // same.
    if (journalMode !== 'wal') logger.warn(`database runs with journal_mode=${journalMode}`)
    await this.db.ensurePragma('synchronous', '2')
    await this.db.ensurePragma('wal_autocheckpoint', '100')
    // SQLite keeps this setting per connection and not in the file, so it's needed after each
    // opening.
    await this.db.ensurePragma('foreign_keys', '1')
  }

  private async migrate(version: number, latestVersion: number) {
    logger.debug(`searching for migrations from version ${version} to ${latestVersion}`)
    for (const migration of this.findMigrations(version, latestVersion)) {
      const { sourceVersion, targetVersion } = migration
      logger.info(`migrating database from version ${sourceVersion} to ${targetVersion}`)
      try {
        await migration.run(this)
      } catch (error) {
        logger.error(
          `failed to execute migration from version ${sourceVersion} to ${targetVersion}`,
        )
        throw error
      }
    }
    // Nothing here writes the version; each migration has to do so. This catches one that didn't.
    const reached = await this.getVersion()
    assert(
      reached === latestVersion,
      `database should be at version=${latestVersion} but is still at version=${reached}`,
    )
  }

  /**
   * Prefers the schema's path between the versions. If there is none, say from 7 to 2, a single
   * migration from 0 to 2 is used if it exists, without removing anything first. Otherwise the
   * error is passed on.
   */
  private findMigrations(version: number, latestVersion: number) {
    try {
      return this.schema.getMigrations(version, latestVersion)
    } catch (error) {
      const fromScratch = this.schema.findMigration(0, latestVersion)
      if (!fromScratch) throw error
      logger.warn(
        `could not find a set of usable migrations from version ${version} to ${latestVersion}. Falling back to the migration from version 0 to ${latestVersion}`,
      )
      return [fromScratch]
    }
  }

  private async runTransaction<T>(operation: StorageOperation<T>, handlers: DispatchHandlers<T>) {
    logger.trace(`executing transaction for thunk=${operation.name}`)
    // The time includes the handlers, because the queue waits for them too. The warning doesn't
    // stop the operation.
    const timer = Config.DEBUG && setTimeout(() => this.warnOfLong(operation), longTransactionMs)
    try {
      const { result, rowsAffected } = await this.transact(operation).catch(error =>
        handleFailure(error, handlers),
      )
      // The commit is done at this point, so an error from the handler rejects the dispatch but
      // can't undo the rows.
      await handleSuccess(result, handlers)
      if (rowsAffected > 0) this.notifyChange()
      return result
    } finally {
      if (timer) clearTimeout(timer)
    }
  }

  // The usual cause is an operation that awaits something other than its transaction.
  private warnOfLong(operation: StorageOperation<unknown>) {
    logger.warn(
      `transaction=${operation.name || 'unnamed'} holds the database queue for over ${longTransactionMs} ms, last query=${this.db.lastQuery}`,
    )
  }

  private notifyChange() {
    // Set before the calls, so that a listener that reads `lastModifiedTime` sees the new time.
    this.modifiedTime = Temporal.Now.instant()
    for (const listener of this.listeners) {
      try {
        listener(this.modifiedTime)
      } catch (error) {
        // The rows are committed, even if a listener fails.
        logger.error(`change listener failed, error=${describeError(error)}`)
      }
    }
  }
}
