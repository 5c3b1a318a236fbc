/*
 * Wraps the SQLite calls of the host, which refers to databases and statements by numeric ids. A
 * database hands out statements through prepare, while its own run, all and get borrow one for a
 * single call. Bound values pass through toList on their way in, and rows through readRow on their
 * way out.
 */
import { host } from '../host'

type Values = unknown[] | unknown

/** Replaces `node-sqlite3-wasm` with the SQLite that comes with the engine. */
export class Database {
  private id: number | null

  constructor(path = ':memory:') {
    this.id = host.sqlOpen(path)
  }

  get inTransaction() {
    return host.sqlInTransaction(this.id!)
  }

  get isOpen() {
    return this.id !== null
  }

  exec(sql: string) {
    host.sqlExec(this.id!, sql)
  }

  prepare(sql: string) {
    return new Statement(host.sqlPrepare(this.id!, sql))
  }

  run = (sql: string, values?: Values) => this.use(sql, statement => statement.run(values))
  all = (sql: string, values?: Values) => this.use(sql, statement => statement.all(values))
  get = (sql: string, values?: Values) => this.use(sql, statement => statement.get(values))

  close() {
    host.sqlClose(this.id!)
    this.id = null
  }

  /**
   * The statement is finalized even if the action throws, so an action has to return finished
   * results, not something that still reads from the statement.
   */
  private use<T>(sql: string, action: (statement: Statement) => T) {
    const statement = this.prepare(sql)
    try {
      return action(statement)
    } finally {
      statement.finalize()
    }
  }
}

class Statement {
  constructor(private readonly id: number) {}

  run = (values?: Values) => host.sqlRun(this.id, toList(values))
  all = (values?: Values) => host.sqlAll(this.id, toList(values)).map(readRow)
  get = (values?: Values) => this.all(values)[0] ?? null
  finalize = () => host.sqlFinalize(this.id)
}

/**
 * One bare value becomes a list of one, so 5 gives [5] and null gives [null], which still binds a
 * value. Only undefined means that there is nothing to bind.
 */
const toList = (values: Values) => (values === undefined ? [] : [values].flat())

/**
 * Changes the row in place, so that callers get blobs as Uint8Array instead of a bare ArrayBuffer.
 */
function readRow(row: Record<string, unknown>) {
  for (const [name, value] of Object.entries(row)) {
    if (value instanceof ArrayBuffer) row[name] = new Uint8Array(value)
  }
  return row
}

export default { Database }
