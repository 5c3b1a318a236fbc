import { Config } from 'app/core/Config'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type {
  SqliteConnection,
  SqliteRow,
  SqliteStatement,
  SqliteValue,
} from 'app/platform/sqlite/types'
import { numberParameters } from './parameters'
import { SqliteResultSet } from './SqliteResultSet'

export type SqliteArguments = readonly (SqliteValue | undefined)[]

interface PreparedStatement extends SqliteStatement {
  parameterCount: number
  changesRows: boolean
}

const logger = getLogger('app.core.database.sqlite')

const maxKeptStatements = 100
const rowChange = /^\s*(insert|replace|update|delete)\b/i
const worthKeeping = /^\s*(select|with|insert|replace|update|delete|begin|commit|rollback)\b/i

/** SQLite couldn't execute a statement, for example because the phone is full. */
export class StatementError extends Error {
  override readonly name = 'StatementError'

  constructor(override readonly cause: unknown) {
    super(toError(cause).message)
  }
}

/** A connection to an open database. It caches prepared statements, and runs one at a time. */
export class Connection {
  /**
   * Prepared statements by their text, the most recently used last. A running statement isn't
   * included.
   */
  private readonly statements = new Map<string, PreparedStatement>()
  private readonly isTraced = Config.SQLDEBUG
  private latestQuery = ''
  private lastTurn: Promise<unknown> = Promise.resolve()

  constructor(private readonly connection: SqliteConnection) {}

  get lastQuery() {
    return this.latestQuery
  }

  /** Runs the work once all earlier work is done. */
  inTurn<T>(work: () => Promise<T>): Promise<T> {
    const turn = this.lastTurn.then(work, work)
    this.lastTurn = turn
    return turn
  }

  /** Runs a statement. Only call this within `inTurn`. */
  async run<Row = SqliteRow>(sql: string, args: SqliteArguments = []) {
    this.latestQuery = sql
    if (this.isTraced) logger.debug(`executing query=${sql}`)
    const statement = this.statements.get(sql) ?? (await this.prepare(sql))
    this.statements.delete(sql)
    try {
      const result = await execute<Row>(statement, sql, args)
      if (worthKeeping.test(sql)) this.statements.set(sql, statement)
      else await statement.finalize()
      if (this.statements.size > maxKeptStatements) await this.dropOldest()
      return result
    } catch (error) {
      // Finalizing would only report the same failure again.
      await statement.finalize().catch(ignore)
      throw new StatementError(error)
    }
  }

  isInTransaction() {
    return this.connection.isInTransaction()
  }

  async close() {
    for (const statement of this.statements.values()) await statement.finalize()
    this.statements.clear()
    await this.connection.close()
  }

  private async prepare(sql: string): Promise<PreparedStatement> {
    const { text, count } = numberParameters(sql)
    const statement = await this.connection.prepare(text)
    return { ...statement, parameterCount: count, changesRows: rowChange.test(sql) }
  }

  private async dropOldest() {
    const [[sql, statement]] = this.statements
    this.statements.delete(sql)
    await statement.finalize()
  }
}

async function execute<Row>(statement: PreparedStatement, sql: string, args: SqliteArguments) {
  const { parameterCount, changesRows } = statement
  // SQLite would treat a missing value as NULL.
  if (args.length !== parameterCount) {
    throw new Error(`expected ${parameterCount} arguments but got ${args.length} for query=${sql}`)
  }
  const values = args.map(value => value ?? null)
  // Only read the number of changes after a statement that changes rows. After any other, SQLite
  // would repeat the previous number.
  if (changesRows) {
    const { changes, lastInsertRowId } = await statement.run(values)
    return new SqliteResultSet<Row>([], changes, lastInsertRowId)
  }
  return new SqliteResultSet((await statement.all(values)) as Row[])
}

function ignore() {}
