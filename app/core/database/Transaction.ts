import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { SqliteRow } from 'app/platform/sqlite/types'
import type { Connection, SqliteArguments } from './Connection'
import { isDamage } from './failures'

/** Reads and writes through the open transaction. It must not wait for anything else. */
export type StorageOperation<T> = (tx: Transaction) => Promise<T> | T

const logger = getLogger('app.core.database.sqlite')

const onlyReads = /^\s*select\b/i

export class Transaction {
  /** How many rows all statements have changed so far. */
  rowsAffected = 0
  private state: 'reading' | 'writing' | 'ended' = 'reading'
  private failure?: { error: unknown; query: string }

  constructor(private readonly connection: Connection) {}

  executeSql<Row = SqliteRow>(sql: string, args?: SqliteArguments) {
    return this.connection.inTurn(async () => {
      if (this.state === 'ended') {
        throw this.failure?.error ?? new Error(`transaction has ended before query=${sql}`)
      }
      // Nothing else writes in the meantime, so a transaction that only reads needs no BEGIN.
      if (this.state === 'reading' && !onlyReads.test(sql)) {
        await this.connection.run('BEGIN')
        this.state = 'writing'
      }
      try {
        const result = await this.connection.run<Row>(sql, args)
        this.rowsAffected += result.rowsAffected
        return result
      } catch (error) {
        await this.noteFailure(error, sql)
        throw error
      }
    })
  }

  /** Runs another operation as part of this transaction. */
  async dispatch<T>(operation: StorageOperation<T>): Promise<T> {
    return operation(this)
  }

  async commit() {
    await this.connection.inTurn(async () => {
      if (this.state === 'ended') throw this.failure?.error
      if (this.state === 'writing') await this.connection.run('COMMIT')
      this.state = 'ended'
    })
  }

  async rollback(reason: unknown) {
    if (this.failure && this.failure.error === reason) {
      logger.debug(`uncaught error=${toError(reason).message} during query=${this.failure.query}`)
    }
    await this.connection.inTurn(async () => {
      this.state = 'ended'
      try {
        if (await this.connection.isInTransaction()) await this.connection.run('ROLLBACK')
      } catch (error) {
        logger.error(`failed to roll back, error=${describeError(error)}`)
      }
    })
  }

  // After some failures, for example a full disk, SQLite rolls the transaction back automatically.
  // Later statements would be committed one by one, even if the operation handled the failure. An
  // operation that has found damage can't continue either.
  private async noteFailure(error: unknown, query: string) {
    this.failure = { error, query }
    const isUndone = this.state === 'writing' && !(await this.connection.isInTransaction())
    if (isUndone || isDamage(error)) this.state = 'ended'
  }
}
