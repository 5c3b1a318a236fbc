import { assert } from 'app/core/assert'
import { type SqliteArguments, type Transaction, unreadable } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { RecordType, Row } from 'app/models/RecordBase'

type RecordClass<T> = abstract new (values: never) => T

/** A record type that has a table. */
export type StoredType<T> = RecordClass<T> & {
  readonly tableName: string
  readonly fields: RecordType['fields']
  fromRow<R>(this: RecordClass<R>, row: Row): R
}

/**
 * Reads a table. A query is a storage operation, and each method returns a new query with one more
 * clause. Rows that can't be read are logged and left out.
 *
 * Conditions have parameters such as "@name". Each condition only passes the values of parameters
 * that earlier ones don't have.
 */
export interface Query<T, Result = T[]> {
  (tx: Transaction): Promise<Result>
  filter(condition: string, args?: SqliteArguments): Query<T, Result>
  join(table: string, condition: string, kind?: string): Query<T, Result>
  orderBy(expression: string): Query<T, Result>
  /** 0 means no limit. */
  limit(count?: number): Query<T, Result>
  first(): Query<T, T | null>
  /** Rejects unless there is exactly one record. */
  one(): Query<T, T>
  /** Rejects if there are several records. */
  oneOrNone(): Query<T, T | null>
  /** Only reads these fields, and returns plain objects. */
  onlyFields<Name extends keyof T & string>(...names: Name[]): Query<Pick<T, Name>>
  /** Also returns the IDs of the rows that can't be read. */
  withDamaged(): Query<T, { records: T[]; damagedIds: number[] }>
  toSql(): string
}

/** Deletes rows and returns how many there were. Without a filter, it empties the table. */
interface Deletion {
  (tx: Transaction): Promise<number>
  filter(condition: string, args?: SqliteArguments): Deletion
  toSql(): string
}

const logger = getLogger('app.services.localStorage.ops')

export function findModels<T>(Type: StoredType<T>): Query<T> {
  return createQuery({
    Type,
    columns: `${Type.tableName}.*`,
    read: row => {
      assert(!Object.values(row).includes(unreadable), 'a part of it is lost')
      return Type.fromRow(row)
    },
    filters: [],
    shape: records => records,
  })
}

export function deleteModels(Type: StoredType<unknown>): Deletion {
  return createDeletion(Type.tableName, [])
}

interface Clauses {
  Type: StoredType<unknown>
  columns: string
  join?: string
  filters: readonly Condition[]
  orderBy?: string
  limit?: number
}

interface Select<T, Result> extends Clauses {
  read(row: Row): T
  shape(records: T[], sql: string, damagedIds: number[]): Result
}

interface Condition {
  text: string
  args: SqliteArguments
}

function createQuery<T, Result>(select: Select<T, Result>): Query<T, Result> {
  const { Type, filters } = select
  const change = (changes: Partial<Select<T, Result>>) => createQuery({ ...select, ...changes })

  async function find(tx: Transaction) {
    const sql = toSelectSql(select)
    const { rows } = await tx.executeSql(sql, argsOf(filters))
    const { records, damagedIds } = readRecords(rows, select)
    return select.shape(records, sql, damagedIds)
  }
  return Object.assign(find, {
    filter: (text: string, args: SqliteArguments = []) =>
      change({ filters: [...filters, { text, args }] }),
    join: (table: string, condition: string, kind = 'INNER') =>
      change({ join: `${kind} JOIN ${table} ON ${condition}` }),
    orderBy: (orderBy: string) => change({ orderBy }),
    limit: (limit?: number) => change({ limit }),
    first: () => createQuery({ ...select, limit: 1, shape: records => records[0] ?? null }),
    one: () => createQuery({ ...select, limit: 2, shape: onlyRecord }),
    oneOrNone: () => createQuery({ ...select, limit: 2, shape: onlyRecordOrNull }),
    onlyFields: <Name extends keyof T & string>(...names: Name[]) =>
      createQuery({
        ...select,
        columns: names.map(name => `${Type.tableName}.${Type.fields[name].columnName}`).join(', '),
        read: row => readFields(Type, names, row) as Pick<T, Name>,
        shape: records => records,
      }),
    withDamaged: () =>
      createQuery({
        ...select,
        shape: (records, _, damagedIds) => ({ records, damagedIds }),
      }),
    toSql: () => toSelectSql(select),
  })
}

// A damaged row must not hide the others: an officer may be waiting for the logs.
function readRecords<T>(rows: readonly Row[], { Type, read }: Select<T, unknown>) {
  const records: T[] = []
  const damagedIds: number[] = []
  for (const row of rows) {
    try {
      records.push(read(row))
    } catch (error) {
      logger.error(`cannot read ${Type.tableName}=${row.id}, error=${describeError(error)}`)
      damagedIds.push(row.id as number)
    }
  }
  return { records, damagedIds }
}

function createDeletion(tableName: string, filters: readonly Condition[]): Deletion {
  const toSql = () => `DELETE FROM ${tableName}${toWhereClause(filters)}`
  async function remove(tx: Transaction) {
    const { rowsAffected } = await tx.executeSql(toSql(), argsOf(filters))
    return rowsAffected
  }
  return Object.assign(remove, {
    filter: (text: string, args: SqliteArguments = []) =>
      createDeletion(tableName, [...filters, { text, args }]),
    toSql,
  })
}

function toSelectSql(clauses: Clauses) {
  const { Type, columns, join, filters, orderBy, limit } = clauses
  return [
    `SELECT ${columns} FROM ${Type.tableName}`,
    join && ` ${join}`,
    toWhereClause(filters),
    orderBy && ` ORDER BY ${orderBy}`,
    limit && ` LIMIT ${limit}`,
  ]
    .filter(Boolean)
    .join('')
}

function toWhereClause(conditions: readonly Condition[]) {
  if (conditions.length === 0) return ''
  return ` WHERE ${conditions.map(({ text }) => `(${text})`).join(' AND ')}`
}

function argsOf(conditions: readonly Condition[]) {
  return conditions.flatMap(({ args }) => args)
}

function readFields({ fields }: StoredType<unknown>, names: readonly string[], row: Row) {
  const values = names.map(name => {
    const { columnName, fromColumn } = fields[name]
    const value = row[columnName] ?? null
    return [name, value === null || !fromColumn ? value : fromColumn(value as never)]
  })
  return Object.fromEntries(values)
}

function onlyRecord<T>(records: T[], sql: string) {
  assert(
    records.length === 1,
    `expected only one result but found ${records.length} from query=${sql}`,
  )
  return records[0]
}

function onlyRecordOrNull<T>(records: T[], sql: string) {
  assert(
    records.length < 2,
    `expected at most one result but found ${records.length} from query=${sql}`,
  )
  return records[0] ?? null
}
