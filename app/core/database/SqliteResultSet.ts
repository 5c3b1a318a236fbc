import type { SqliteRow } from 'app/platform/sqlite/types'

export class SqliteResultSet<Row = SqliteRow> implements Iterable<Row> {
  constructor(
    readonly rows: readonly Row[],
    /** The number of rows that the statement changed. */
    readonly rowsAffected = 0,
    /** The ID of the last inserted row, if this was an insert. */
    readonly insertId?: number,
  ) {}

  [Symbol.iterator]() {
    return this.rows[Symbol.iterator]()
  }

  all() {
    return [...this.rows]
  }

  one(): Row {
    if (this.rows.length !== 1) throw new Error(`expected one result but got ${this.rows.length}`)
    return this.rows[0]
  }

  first(): Row | undefined {
    return this.rows[0]
  }

  scalar<Column extends keyof Row>(column: Column): Row[Column] | undefined {
    return this.rows[0]?.[column]
  }
}
